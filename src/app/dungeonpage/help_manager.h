#pragma once
#include <bit>
#include <optional>

#include "masterdata/status_type.h"
#include "tasks/task_helper.h"

namespace pelmora {

// Guidance at fixed moments of the game, each shown until the player has read it.
class HelpManager {
public:
    virtual ~HelpManager() = default;
    virtual bool ExistsHelp(int32_t) const { return false; }  // it still has something to show
    virtual Task<> PlayHelpAsync(int32_t, std::optional<int32_t> /*characterMasterId*/) { return CompletedTask(); }
};

namespace HelpIdGetter {
constexpr int32_t UnidentifiedItemGot = 1, HomePageOptionMenuDialogOpened = 2006,
                  HomePageSupportMenuDialogOpened = 2008, PlayerDiedInTutorial = 5002, PlayerDied = 5003, EnemyHouseEntered = 5005,
                  PlayerHpAlert = 5013, PlayerSatietyAlert = 5014, TrapFired = 5015, DashButtonPressed = 5016,
                  PlayerDiedAndReviveInTutorial = 5017, PlayerLevelup = 5018, StartDungeonFromCheckpoint = 7100,
                  ZazezAfterDevil = 8000, ZazezAfterDevilDragon = 8001, ZazezAfterDevilDragonAgain = 8002;
constexpr int32_t ToHelpId(StatusType status) {
    return 3000 + std::countr_zero(uint32_t(status));
}
}  // namespace HelpIdGetter

}  // namespace pelmora
