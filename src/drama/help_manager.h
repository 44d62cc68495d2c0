#pragma once
#include <bit>
#include <functional>
#include <memory>
#include <optional>

#include "masterdata/status_type.h"
#include "tasks/task_helper.h"

namespace pelmora {

class DialogGroup;
class DramaManager;
class MasterRepository;
class ReadDramaModel;
class ReadTipsModel;
struct TipsMaster;

// Help at fixed moments of the game: a drama, tips or both, each shown until it is marked as read.
class HelpManager {
public:
    HelpManager(DramaManager* dramas, std::shared_ptr<DialogGroup> dialogGroup,
                std::function<const MasterRepository*()> getMaster, ReadDramaModel& readDramas,
                ReadTipsModel& readTips);
    virtual ~HelpManager() = default;

    // False in unattended play: then no help is shown and none is marked as read, so that replays and scripts run as if
    // there were none.
    bool IsOn = true;

    virtual bool ExistsHelp(int32_t helpId) const;  // false once all of it has been read
    virtual Task<> PlayHelpAsync(int32_t helpId, std::optional<int32_t> characterMasterId = {});
    Task<> ForcePlayHelpAsync(int32_t helpId,
                              std::optional<int32_t> characterMasterId = {});  // even if it has been read
    // Shows the tips every time, until the player suppresses them. False: the player cancelled.
    Task<bool> PlaySuppressibleTipsAsync(int32_t helpId, bool isCancellable);
    Task<> ShowTipsAsync(const TipsMaster& tips);

protected:
    HelpManager() = default;

private:
    Task<> PlayHelp(int32_t helpId, std::optional<int32_t> characterMasterId, bool isForced);
    DramaManager* _dramaManager = nullptr;
    std::shared_ptr<DialogGroup> _dialogGroup;
    std::function<const MasterRepository*()> _getMaster;
    ReadDramaModel* _readDramaModel = nullptr;
    ReadTipsModel* _readTipsModel = nullptr;
};

// The ids of the moments at which help is due.
namespace HelpIdGetter {
constexpr int32_t UnidentifiedItemGot = 1, HomePageEntered = 2000, HomePageDungeonSelectionDialogOpened = 2001,
                  HomePageItemSelectionDialogOpened = 2002, HomePageExpeditionDialogOpened = 2003,
                  HomePageMemoryDialogOpened = 2004, HomePageShopDialogOpened = 2005,
                  HomePageOptionMenuDialogOpened = 2006, HomePageFairyTapped = 2007,
                  HomePageSupportMenuDialogOpened = 2008, HomePageBoostDialogOpened = 2009,
                  HomePageDiedBackInTheDungeon = 2010, HomePageCharacterChangeGuide = 2011, RanchPageEntered = 2100,
                  RegisteredRanch = 2101, PlayerDiedInTutorial = 5002, PlayerDied = 5003, EnemyHouseEntered = 5005,
                  PlayerHpAlert = 5013, PlayerSatietyAlert = 5014, TrapFired = 5015, DashButtonPressed = 5016,
                  PlayerDiedAndReviveInTutorial = 5017, PlayerLevelup = 5018, FeedItemDescription = 5900,
                  StartDungeonFromCheckpoint = 7100, NotesOnStartDungeonFromCheckpoint = 7200,
                  ZazezEventInDevilFloor = 8000, ZazezEventInDevilDragonFloorFirstTime = 8001,
                  ZazezEventInDevilDragonFloor = 8002;
constexpr int32_t ToHelpId(StatusType status) {
    return 3000 + std::countr_zero(uint32_t(status));
}
}  // namespace HelpIdGetter

}  // namespace pelmora
