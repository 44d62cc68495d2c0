#pragma once
#include "tasks/bindable.h"

namespace pelmora {

class GameModel;

enum class OptionMenuDialogResult : int32_t { None = 0, BackStartup = 1, Opening = 2, DisplayTotalDungeonPlayTime = 3 };

// Settings and services. The tables define the entries and their order.
struct OptionMenuDialogModel : BindableBase {
    explicit OptionMenuDialogModel(GameModel& game) : Game(game) {}
    GameModel& Game;
};

}  // namespace pelmora
