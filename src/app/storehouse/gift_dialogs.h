// Dialogs that announce what the player is given. They only show it: the caller gives the items.
//     co_await ShowAsync(GetDialogGroup(), std::make_shared<OneTimeGiftItemDialogModel>(gift));
#pragma once
#include "tasks/bindable.h"

namespace pelmora {

struct GiftMaster;
struct ItemMaster;

struct OneTimeGiftItemDialogModel : BindableBase {
    explicit OneTimeGiftItemDialogModel(const GiftMaster& gift) : Gift(gift) {}
    const GiftMaster& Gift;
};

struct GotBreadDialogModel : BindableBase {
    explicit GotBreadDialogModel(const ItemMaster& bread) : Bread(bread) {}
    const ItemMaster& Bread;
};

}  // namespace pelmora
