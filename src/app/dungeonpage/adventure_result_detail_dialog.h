// The sheet of one finished run, in two forms: with buttons, and closing by itself after a replay.
#pragma once
#include <memory>

#include "savedata/ranking.h"
#include "tasks/bindable.h"

namespace pelmora {

class DungeonModel;
class MasterRepository;
struct RenderCharacterViewModel;

enum class AdventureResultDetailDialogResult : int32_t { Close = 0, Replay = 1 };

struct AdventureResultDetailDialogModelBase : BindableBase {
    AdventureResultDetailDialogModelBase(const MasterRepository& masters, pelmora::AdventureResult result,
                                         pelmora::DungeonModel& dungeons);
    const MasterRepository& Masters;
    const pelmora::AdventureResult AdventureResult;
    pelmora::DungeonModel& DungeonModel;
    bool HasReplay = true;
    int32_t StartFloor = 1;  // of the dungeon's present checkpoint; the record only says that it began at one
    std::shared_ptr<RenderCharacterViewModel> CharacterRenderViewModel;
};

struct AdventureResultDetailDialogModel : AdventureResultDetailDialogModelBase {
    AdventureResultDetailDialogModel(const MasterRepository& masters, pelmora::AdventureResult result,
                                     pelmora::DungeonModel& dungeons, bool protectButtonEnabled);
    const bool ProtectButtonEnabled;
    Property<bool> IsProtected;
    bool TrySetProtect(bool wanted);  // false when no more runs can be protected
};

struct AdventureResultDetailReplayDialogModel : AdventureResultDetailDialogModelBase {
    using AdventureResultDetailDialogModelBase::AdventureResultDetailDialogModelBase;
};

}  // namespace pelmora
