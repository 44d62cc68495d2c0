#pragma once
#include "savedata/ranking.h"
#include "tasks/bindable.h"

namespace pelmora {

// How a run ended, and with what. It answers whether the player wants to see it again.
struct RunResultDialogModel : BindableBase {
    RunResultDialogModel(const AdventureResult& result, bool hasReplay) : Result(result), HasReplay(hasReplay) {}
    const AdventureResult Result;
    const bool HasReplay;
};

}  // namespace pelmora
