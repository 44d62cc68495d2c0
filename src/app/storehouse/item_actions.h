// What the player does with owned items, with every question and sound. Each flow answers whether items changed; the
// caller then rebuilds its list.
#pragma once
#include "app/storehouse/dialog_user.h"
#include "gamemodels/item_storage_type.h"
#include "masterdata/owned_item.h"

namespace pelmora {

// Opens the operation dialog of one item, and equips, sells or moves it as answered. Who equips hears equipSound.
Task<bool> OperateItemAsync(DialogUser user, Item item, ItemStorageType place, PlayListRef equipSound = {});

// Sells all or none.
Task<bool> SellItemsAsync(DialogUser user, std::vector<Item> items);

// Moves all or none to the other place. A full storehouse leads to the offer of its extension.
Task<bool> MoveItemsAsync(DialogUser user, std::vector<Item> items, ItemStorageType from);

// True when the next storehouse extension was bought.
Task<bool> ExtensionStorehouseAsync(DialogUser user);

}  // namespace pelmora
