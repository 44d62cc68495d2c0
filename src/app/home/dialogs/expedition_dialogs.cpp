#include "app/home/dialogs/expedition_dialogs.h"

#include <algorithm>

#include "app/home/dialogs/selection_results.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/storehouse/purchase.h"
#include "base/format.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/master_repository.h"
#include "navigation/list_dialog.h"
#include "texts/colors.h"
#include "texts/term_definition.h"
#include "texts/terms/expedition_detail_dialog.h"
#include "texts/terms/expedition_selection_dialog.h"
#include "ui/images.h"

namespace pelmora {

// ── selection

ExpeditionSelectionDialogModel::ExpeditionSelectionDialogModel(const pelmora::ExpeditionModel& expeditions,
                                                               const MasterRepository& masters)
    : ExpeditionModel(expeditions) {
    for (const auto& master : masters.Expeditions())
        ContentModels.push_back(std::make_shared<ExpeditionSelectionContentModel>(master));
    _changes += expeditions.UnlockedChanged().Subscribe([this](const auto&) { Invalidate(); });
    _changes += expeditions.ExpeditionTickets().Changed().Subscribe([this](const auto&) { Invalidate(); });
    Invalidate();
}

void ExpeditionSelectionDialogModel::Invalidate() {
    for (const auto& row : ContentModels) row->IsLocked = !ExpeditionModel.IsUnlocked(row->Master.Id);
    ExpeditionTicket = ExpeditionModel.ExpeditionTickets().Item();
}

class ExpeditionSelectionContent final : public View<ExpeditionSelectionContentModel, CommonButton> {
    Part<engine::Image> _picture{this, "picture"};
    Part<engine::Text> _name{this, "name"};
    Part<> _lock{this, "lock"};

    void Bind(ExpeditionSelectionContentModel& row) override {
        SetExpeditionImage(*_picture, row.Master.ImageId);
        Show(_name, row.Master.Name);
        ShowIf(_lock, row.IsLocked);
    }
};
REGISTER_VIEW(ExpeditionSelectionContent, "Contents/ExpeditionSelectionContent");

class ExpeditionSelectionDialog final
    : public ListDialog<ExpeditionSelectionDialogModel, ExpeditionSelectionContentModel, ExpeditionSelectionResult> {
    Part<engine::Text> _tickets{this, "tickets"};
    Part<CommonButton> _buyTicket{this, "buy-ticket"};

    void Bind(ExpeditionSelectionDialogModel& model) override {
        GetDataBagValue<HelpManager>(*this)
            ->PlayHelpAsync(HelpIdGetter::HomePageExpeditionDialogOpened)
            .FireAndForget();
        ShowRows(model.ContentModels);
        Follow(model.ExpeditionTicket, [this](int32_t count) {
            Put(*_tickets, Format(TermDefinition::ExpeditionSelectionDialog::TicketCountsFormat(), count));
        });
        OnClick(_buyTicket, [this] { RunFlow(BuyTicketAsync()); });
    }
    Task<> BuyTicketAsync() {
        if (const auto* ticket = ViewModel()->ExpeditionModel.GetExpeditionTicketItem())
            co_await Purchase::BuyAsync(*this, *ticket);
    }

    void OnChosen(ExpeditionSelectionContentModel& row) override { RunFlow(SelectExpeditionAsync(row)); }
    Task<> SelectExpeditionAsync(ExpeditionSelectionContentModel& row) {
        const auto& master = row.Master;
        if (!row.IsLocked) {
            const int32_t count = co_await pelmora::ShowAsync<int32_t>(
                GetDialogGroup(), GetDialogModels(*this).CreateExpeditionDetail(master.Id));
            if (count > 0) Close({&master, count});
        } else if (master.UnlockCondition && master.UnlockCondition->Discriminator() != UnlockConditionType::Paid) {
            co_await pelmora::ShowAsync(GetDialogGroup(), master.UnlockMessage);
        }
    }
};
REGISTER_VIEW(ExpeditionSelectionDialog, "Dialogs/ExpeditionSelectionDialog");

// ── detail

ExpeditionDetailDialogModel::ExpeditionDetailDialogModel(const MasterRepository& masters, const ItemModel& items,
                                                         const ExpeditionModel& expeditions, int32_t expeditionId)
    : Master(*masters.GetExpedition(expeditionId)),
      ExpeditionTickets(expeditions.ExpeditionTickets().Item()),
      ExpeditionCount(expeditions.GetExpeditionCount(Master)),
      _items(items) {}

RewardListDialogModel::Rows ExpeditionDetailDialogModel::GetExpeditionRewards() const {
    RewardListDialogModel::Rows rows;
    if (const auto& table = Master.JustOnceItemLotteryTable) {
        const auto owned = _items.GetHeadgearItemsForAllCharacters();
        for (const auto& entry : table->Rewards) {
            const bool isOwned =
                std::any_of(owned.begin(), owned.end(), [&](auto* item) { return item->Id == entry.ItemMasterId; });
            rows.push_back(std::make_shared<RewardItemContentModel>(*entry.ItemMaster(), entry.Probability, isOwned));
        }
    }
    auto entries = Master.Rewards;
    std::stable_sort(entries.begin(), entries.end(), [](const auto& a, const auto& b) {
        return CompareItemMaster(*a->GetItemMaster(), *b->GetItemMaster(), TermDefinition::Language()) < 0;
    });
    // The draw goes by weights, whatever they add up to, so an entry's chance is its share of them.
    int64_t total = 0;
    for (const auto& entry : entries) total += entry->Probability;
    for (const auto& entry : entries) {
        const auto chance = int32_t(int64_t(entry->Probability) * 10000 / std::max<int64_t>(total, 1));
        rows.push_back(std::make_shared<RewardItemContentModel>(*entry->GetItemMaster(), chance, std::nullopt));
    }
    return rows;
}

class ExpeditionDetailDialog final : public Dialog<ExpeditionDetailDialogModel, int32_t> {
    using Texts = TermDefinition::ExpeditionDetailDialog;
    Part<engine::Text> _title{this, "title"}, _description{this, "description"}, _requirement{this, "requirement"},
        _amount{this, "amount"};
    Part<engine::Image> _picture{this, "picture"};
    Part<> _ticket{this, "ticket"};
    Part<CommonButton> _rewards{this, "rewards"}, _decide{this, "decide"}, _multiple{this, "multiple"};

    void Bind(ExpeditionDetailDialogModel& model) override {
        const auto& master = model.Master;
        Show(_title, master.Name);
        SetExpeditionImage(*_picture, master.ImageId);
        Show(_description, master.Description);

        const bool costsTickets = master.RequiredItem->Discriminator() == RequiredItemType::Ticket;
        const int32_t amount = costsTickets ? master.RequiredTicketCount() : model.ExpeditionCount;
        const bool lacks = costsTickets ? model.ExpeditionTickets < amount : amount < 1;
        ShowIf(_ticket, costsTickets);
        Show(_requirement, costsTickets ? Texts::RequiredTicketCounts() : Texts::ExpeditionRemaining());
        Show(_amount, ToRichText(ToSeparateString(amount),
                                 lacks ? ColorConstants::NegativeColor : ColorConstants::DefaultColor));

        ShowIf(_multiple, model.ExpeditionCount > 1);
        Show(_multiple, Format(Texts::RunxTimesFormat(), model.ExpeditionCount));
        CloseOn(_multiple, model.ExpeditionCount);
        CloseOn(_decide, 1);
        OnClick(_rewards, [this, &model] {
            RunFlow(pelmora::ShowAsync(GetDialogGroup(),
                                       std::make_shared<RewardListDialogModel>(model.GetExpeditionRewards())));
        });
    }
};
REGISTER_VIEW(ExpeditionDetailDialog, "Dialogs/ExpeditionDetailDialog");

}  // namespace pelmora
