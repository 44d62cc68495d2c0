#include "app/home/dialogs/baggage_clearing.h"

#include "app/shell/current_dialog_group.h"
#include "gamemodels/item_model.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_confirmation_dialog.h"

namespace pelmora {

namespace {
bool MoveAllBaggageItems(ItemModel& items) {
    for (const auto& item : items.BaggageItems().Items())
        if (!items.MoveToStorehouse({item.Id})) return false;
    return true;
}

Task<bool> AskAboutBaggageAsync(std::string question, std::string positive) {
    return ShowAsync(GetDialogGroup(), std::move(question), CommonDialogMode::OkCancel,
                     {TermDefinition::Common::Close(), std::move(positive)});
}
}  // namespace

Task<BaggageAnswer> SendBaggageToStorehouseAsync(ItemModel& items, std::function<void()> moved) {
    using Texts = TermDefinition::DungeonConfirmationDialog;
    if (!co_await AskAboutBaggageAsync(Texts::SendToStorehouseConfirmMessage(), Texts::SendToStorehouse()))
        co_return BaggageAnswer::Stay;
    const bool isEmpty = MoveAllBaggageItems(items);
    if (moved) moved();
    if (!isEmpty) co_return co_await OverCapacityAsync();
    co_await ShowAsync(GetDialogGroup(), Texts::SendToStorehouseFinishedMessage());
    co_return BaggageAnswer::Go;
}

Task<BaggageAnswer> OverCapacityAsync() {
    using Texts = TermDefinition::DungeonConfirmationDialog;
    const bool sorts = co_await AskAboutBaggageAsync(Texts::OwnItemsOverCapacityErrorMessage(), Texts::SortItems());
    co_return sorts ? BaggageAnswer::Sort : BaggageAnswer::Stay;
}

}  // namespace pelmora
