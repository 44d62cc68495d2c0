#include "gamemodels/expedition_model.h"

#include <algorithm>

#include "engine/engine.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"
#include "masterdata/lottery.h"
#include "masterdata/master_repository.h"
#include "masterdata/shop.h"
#include "savedata/sync_repository.h"
#include "savedata/time_service.h"

namespace pelmora {

// ── tickets

const ItemHolder<int32_t>& ExpeditionModel::ExpeditionTickets() const {
    return Repository().ExpeditionTicket;
}
void ExpeditionModel::AddExpeditionTicket(int32_t value) {
    Change({SyncDifferenceItem::Update(&SyncRepository::ExpeditionTicket,
                                       std::max(0, ExpeditionTickets().Item() + value))});
}
const ShopMaster* ExpeditionModel::GetExpeditionTicketItem() const {
    const auto& shops = Masters().Shops();
    const auto found = std::ranges::find(shops, ItemCategoryType::ExpeditionTicket,
                                         [](const auto& row) { return row->Item.ItemMaster()->Type; });
    return found == shops.end() ? nullptr : found->get();
}

// ── what is open

const Subject<const InventoryItemChangedArg<ActionRecordExpedition>&>& ExpeditionModel::UnlockedChanged() const {
    return Repository().ExpeditionRecords.Changed();
}
bool ExpeditionModel::IsUnlocked(int32_t expeditionId) const {
    const auto* master = Masters().GetExpedition(expeditionId);
    return (master && !master->UnlockCondition) || Repository().ExpeditionRecords.GetItem(expeditionId).Unlocked;
}

namespace {
template <class Record>
SyncDifferenceItem Unlock(DictionaryInventory<Record> SyncRepository::* records, const SyncRepository& repository,
                          int32_t id) {
    auto record = (repository.*records).GetItem(id);
    record.MasterId = id;
    record.Unlocked = true;
    return SyncDifferenceItem::Update(records, record);
}
}  // namespace

void ExpeditionModel::UnlockExpedition(int32_t expeditionId) {
    Change({Unlock(&SyncRepository::ExpeditionRecords, Repository(), expeditionId)});
}

bool ExpeditionModel::IsUnlocked(const UnlockCondition& condition) const {
    if (const auto* dungeon = dynamic_cast<const UnlockConditionDungeon*>(&condition)) {
        const auto* record = Repository().DungeonRecords.TryGetItem(dungeon->DungeonMasterId);
        return record && record->AchievedCount >= dungeon->Count;
    }
    if (const auto* expedition = dynamic_cast<const UnlockConditionExpedition*>(&condition)) {
        const auto* record = Repository().ExpeditionRecords.TryGetItem(expedition->ExpeditionMasterId);
        return record && record->AchievedCount >= expedition->Count;
    }
    return false;  // bought, not earned
}

void ExpeditionModel::UpdateUnlockState() {
    std::vector<SyncDifferenceItem> opened;
    const auto& progress = Repository();
    const auto isDue = [&](const auto& master) {
        return master.UnlockCondition && IsUnlocked(*master.UnlockCondition);
    };
    for (const auto& master : Masters().Dungeons())
        if (isDue(master) && !progress.DungeonRecords.GetItem(master.Id).Unlocked)
            opened.push_back(Unlock(&SyncRepository::DungeonRecords, progress, master.Id));
    for (const auto& master : Masters().Expeditions())
        if (isDue(master) && !progress.ExpeditionRecords.GetItem(master.Id).Unlocked)
            opened.push_back(Unlock(&SyncRepository::ExpeditionRecords, progress, master.Id));
    for (const auto& master : Masters().Characters())
        if (isDue(master) && !progress.UnlockedCharacterIds.TryGetItem(master.Id))
            opened.push_back(SyncDifferenceItem::Add(&SyncRepository::UnlockedCharacterIds, Id{master.Id}));
    if (!opened.empty()) Change(opened);
}

// ── running one

int32_t ExpeditionModel::GetExpeditionExecCount(int32_t expeditionMasterId, DateTime day) const {
    const auto* info = Repository().ExpeditionExecInfos.TryGetItem(expeditionMasterId);
    return info && LocalDay(info->DateTime) == LocalDay(day) ? info->Count : 0;
}
DateTime ExpeditionModel::Now() const {
    return Parent.TimeService->GetNtpTime().value_or(engine::Engine::Current().Date());
}
int32_t ExpeditionModel::GetExpeditionCount(const ExpeditionMaster& master) const {
    return GetExpeditionCount(master, Now());
}
int32_t ExpeditionModel::GetExpeditionCount(const ExpeditionMaster& master, DateTime now) const {
    const auto* free = dynamic_cast<const RequiredItemFree*>(master.RequiredItem.get());
    const int32_t count = free ? std::max(0, free->DailyLimitCount - GetExpeditionExecCount(master.Id, now))
                               : ExpeditionTickets().Item() / master.RequiredTicketCount();
    return std::min(count, MaxExpeditionCount);
}

std::optional<ExpeditionResult> ExpeditionModel::ExecExpedition(const ExpeditionMaster& master,
                                                                int32_t expeditionCount) {
    const auto now = Now();
    if (GetExpeditionCount(master, now) < expeditionCount) return {};
    const ExpeditionResult result{ChooseReward(master, expeditionCount), &master};

    int32_t medals = 0;
    std::vector<Item> items;
    for (const auto& [item, isRare] : result.Rewards)
        if (item.ItemMaster()->Type == ItemCategoryType::Medal)
            medals += item.Value;
        else
            items.push_back(item);
    auto record = Repository().ExpeditionRecords.GetItem(master.Id);
    record.MasterId = master.Id;
    record.Unlocked = true;
    record.AchievedCount += expeditionCount;
    const int32_t today = GetExpeditionExecCount(master.Id, now);
    const auto* last = Repository().ExpeditionExecInfos.TryGetItem(master.Id);

    auto changes = Parent.GalleryModel->LearnItems(items);
    changes.push_back(
        SyncDifferenceItem::Update(&SyncRepository::ExpeditionTicket,
                                   ExpeditionTickets().Item() - expeditionCount * master.RequiredTicketCount()));
    for (const auto& item : items) changes.push_back(SyncDifferenceItem::Add(&SyncRepository::StorehouseItems, item));
    changes.push_back(SyncDifferenceItem::Update(&SyncRepository::ExpeditionRecords, record));
    changes.push_back(SyncDifferenceItem::Update(&SyncRepository::ExpeditionExecInfos,
                                                 {master.Id, today ? last->DateTime : now, today + expeditionCount}));
    Parent.ChangeTogether([&] {
        if (medals) Parent.ItemModel->AddMedal(medals);
        Change(changes);
        UpdateUnlockState();
    });
    return result;
}

std::vector<ExpeditionReward> ExpeditionModel::ChooseReward(const ExpeditionMaster& master, int32_t count) {
    if (!_random) _random.emplace(uint32_t(engine::Engine::Current().Now().Ticks));
    std::vector<int32_t> weights;
    for (const auto& lottery : master.Rewards) weights.push_back(lottery->Probability);
    std::vector<ExpeditionReward> rewards;
    int32_t id = Parent.ItemModel->GetMaxItemId();
    while (count-- > 0) {
        const auto& lottery = *master.Rewards[size_t(ChooseWithProbability(weights, *_random))];
        const auto* reward = dynamic_cast<const ItemLotteryReward*>(&lottery);
        const auto& item = *lottery.GetItemMaster();
        const auto ability = master.LotteryAbility(item, *_random);
        const int32_t value = item.CalcItemValue(reward ? reward->RewardItem.Value : 0, *_random);
        rewards.push_back({{++id, item.Id, value, ability}, lottery.Probability <= 100});
        rewards.back().Item.SetRepository(Masters());
    }
    return rewards;
}

}  // namespace pelmora
