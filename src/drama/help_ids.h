#pragma once
#include <bit>
#include <cstdint>

namespace pelmora {

enum class StatusType : int32_t;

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
