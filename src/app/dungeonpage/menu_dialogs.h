#pragma once
#include <vector>

#include "dungeon/core/run/dungeon_dialogs.h"
#include "navigation/text_row.h"

namespace pelmora {

struct DungeonMenuContentModel : TextRowModel {
    DungeonMenuContentModel(std::string title, DungeonMenuType type) : TextRowModel(std::move(title)), Type(type) {}
    const DungeonMenuType Type;
};
// What can be done in a run besides turns.
struct DungeonMenuDialogModel : BindableBase {
    DungeonMenuDialogModel(bool isTutorial, bool isPuzzleFloor);
    std::vector<std::shared_ptr<DungeonMenuContentModel>> ContentModels;
};

struct DungeonMessageHistoryContentModel : BindableBase {
    explicit DungeonMessageHistoryContentModel(std::string message) : Message(std::move(message)) {}
    const std::string Message;
};
// What the log has told, in the given order.
struct DungeonMessageHistoryDialogModel : BindableBase {
    explicit DungeonMessageHistoryDialogModel(const std::vector<std::string>& messages);
    std::vector<std::shared_ptr<DungeonMessageHistoryContentModel>> ContentModels;
};

}  // namespace pelmora
