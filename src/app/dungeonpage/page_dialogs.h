#pragma once
#include "dungeon/core/dungeon_dialogs.h"

namespace pelmora {

// The questions of a run, asked on the page that is shown.
class PageDialogs final : public DungeonDialogs {
public:
    Task<DungeonItemSelectionDialogResult> DungeonItemSelection(Player& player, bool isCrystal,
                                                                float scrollPosition) override;
    Task<> DungeonItemSelectionReplay(Player& player, ItemRef used, ItemRef foot) override;
    Task<ItemActionType> DungeonItemOperation(Player& player, ItemRef item, bool isPutting,
                                              std::function<FieldItemRef()> footItem) override;
    Task<ItemRef> DungeonTargetItemSelection(DungeonItemOperationMode mode, std::vector<ItemRef> items,
                                             std::function<bool(const DungeonItem&)> isEquipped) override;
    Task<TrapActionType> DungeonTrapOperation(FieldTrapRef trap) override;
};

}  // namespace pelmora
