#pragma once
#include "tasks/bindable.h"

namespace pelmora {

class GameModel;
class ICloudStorage;

// The title's two menus: the options, and the copy of the player's progress. It answers true when the title has to be
// shown anew.
struct TitleSettingDialogModel : BindableBase {
    TitleSettingDialogModel(GameModel& game, ICloudStorage& cloud, bool isDungeonSuspended, bool isCloudMenu)
        : Game(game), Cloud(cloud), IsDungeonSuspended(isDungeonSuspended), IsCloudMenu(isCloudMenu) {}
    GameModel& Game;
    ICloudStorage& Cloud;
    const bool IsDungeonSuspended, IsCloudMenu;
};

}  // namespace pelmora
