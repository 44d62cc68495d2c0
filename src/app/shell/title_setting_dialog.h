#pragma once
#include "tasks/bindable.h"

namespace pelmora {

class GameModel;
class ICloudStorage;
class LoadingIndicator;

// The title's two menus: the options, and the copy of the player's progress. It answers true when the title has to be
// shown anew.
struct TitleSettingDialogModel : BindableBase {
    TitleSettingDialogModel(GameModel& game, ICloudStorage& cloud, LoadingIndicator& loading, bool isDungeonSuspended,
                            bool isCloudMenu)
        : Game(game),
          Cloud(cloud),
          Loading(loading),
          IsDungeonSuspended(isDungeonSuspended),
          IsCloudMenu(isCloudMenu) {}
    GameModel& Game;
    ICloudStorage& Cloud;
    LoadingIndicator& Loading;
    const bool IsDungeonSuspended, IsCloudMenu;
};

}  // namespace pelmora
