#pragma once
#include "dungeon/core/run/dungeon_dialogs.h"
#include "tasks/bindable.h"

namespace pelmora {

// What can be done with an item: of the baggage, or underfoot when IsPutting.
struct DungeonItemOperationDialogModel : BindableBase {
    DungeonItemOperationDialogModel(Player& player, ItemRef item, bool isPutting,
                                    std::function<FieldItemRef()> footItem);
    // Asks whether the item is to be the target of a crystal.
    DungeonItemOperationDialogModel(DungeonItemOperationMode mode, Player& player, ItemRef item);
    DungeonItemOperationMode Mode = DungeonItemOperationMode::Normal;
    pelmora::Player& Player;
    const ItemRef Item;
    const bool IsPutting, IsEquipped;

    bool IsDisplayComparisonText() const;  // false for most unidentified items
    std::string ComparisonText() const;
    bool CanExchangeItem() const;
    int32_t IdentifyingItemCount() const;  // identification scrolls carried; 0 for an identified item

private:
    std::function<FieldItemRef()> _footItem;
};

}  // namespace pelmora
