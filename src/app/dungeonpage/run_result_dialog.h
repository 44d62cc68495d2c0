#pragma once
#include "savedata/result.h"
#include "tasks/bindable.h"

namespace pelmora {

class Player;

// How a run ended, and with what.
struct RunResultDialogModel : BindableBase {
    RunResultDialogModel(const DungeonResultData& result, const Player& player);
    std::string Outline;
    int32_t Level, MaxHp, Gold;
    std::string Power, Weapon, Shield;
};

}  // namespace pelmora
