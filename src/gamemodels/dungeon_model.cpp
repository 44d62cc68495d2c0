#include "gamemodels/dungeon_model.h"

#include <algorithm>

#include "gamemodels/expedition_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/item.h"
#include "savedata/sync_repository.h"

namespace pelmora {

DungeonModel::DungeonModel(GameModel& parent)
    : ChildModelBase(parent),
      InterruptionManager(parent.CachedStorage, parent.AesKey),
      DungeonResultManager(parent.UncachedStorage, parent.AesKey),
      DungeonReplayStorage(parent.UncachedStorage, parent.AesKey),
      RankingStorage([this]() -> const MasterRepository& { return Masters(); }, parent.UncachedStorage, parent.AesKey,
                     DungeonReplayStorage) {}

namespace {
// Ids aside, which are given anew at home.
bool EndsWith(const std::vector<Item>& place, const std::vector<Item>& items) {
    const auto isSame = [](const Item& a, const Item& b) {
        return a.ItemMasterId == b.ItemMasterId && a.Value == b.Value;
    };
    return place.size() >= items.size() && std::equal(items.rbegin(), items.rend(), place.rbegin(), isSame);
}
}  // namespace

bool DungeonModel::IsBaggageLeftAtHome(int32_t dungeonMasterId) const {
    const auto* dungeon = Masters().GetDungeon(dungeonMasterId);
    return dungeon && !dungeon->CanBringItem && Repository().BaggageItems.Count() > 0;
}
int32_t DungeonModel::PlayerInitialLevel(const DungeonMaster& dungeon) {
    return dungeon.IsBossRush() ? std::max(1, dungeon.InitialLevel.value_or(1)) : 1;
}

// ── the end of a run

bool DungeonModel::HasRanking(const DungeonMaster& dungeon) {
    return !dungeon.IsOneTime && KeepsSeals(dungeon);
}

bool DungeonModel::AddAdventureResult(const AdventureResult& result) {
    const auto& progress = Repository();
    const auto* dungeon = Masters().GetDungeon(result.DungeonMasterId);
    if (!dungeon) return false;  // no longer in the tables
    const bool isClear = result.ResultType == DungeonResultType::GameClear;
    const bool isRanked = IsNormalResult(result.ResultType) && HasRanking(*dungeon);

    auto record = GetRecord(dungeon->Id);
    if (isClear) {
        record.AchievedCount++;
        if (result.IsSkinDiving)
            (result.IsStartFromCheckpoint ? record.SpecialAchievedCountFromCheckpoint : record.SpecialAchievedCount)++;
        record.Sealed = record.Sealed | result.Sealed;
    }
    if (result.ResultType == DungeonResultType::GameOver) record.FailCount++;
    record.TotalPlayCount++;
    record.CompletedFloorNumber = std::max(record.CompletedFloorNumber, result.CompletedFloorNumber);

    Parent.ChangeTogether([&] {
        if (progress.ShopLineupIds.Count() == 0) Parent.ShopModel->UpdateLineup();
        if (isRanked) RankingStorage.Add(result);
        if ((isClear || result.ResultType == DungeonResultType::EscapeWithAllItems) && !dungeon->IsPuzzle())
            Parent.ItemModel->AddGold(result.Gold);
        Change({GetUpdateLineup(dungeon->Id), SyncDifferenceItem::Update(&SyncRepository::IsAcquiredBread, false),
                SyncDifferenceItem::Update(&SyncRepository::DungeonRecords, record),
                SyncDifferenceItem::Update(&SyncRepository::LatestSelectedCharacterId, result.CharacterMasterId)});
        Parent.ExpeditionModel->UpdateUnlockState();
    });
    return isRanked;
}

std::vector<AdventureResult> DungeonModel::BestAdventureResult() {
    std::vector<AdventureResult> best;
    for (const auto& dungeon : Masters().Dungeons())
        if (const auto ranking = RankingStorage.GetRanking(dungeon.Id); !ranking.empty())
            best.push_back(ranking.front());
    return best;
}
std::vector<int32_t> DungeonModel::GetBestLapRecordsSeconds(int32_t dungeonMasterId) {
    const auto ranking = RankingStorage.GetRanking(dungeonMasterId);
    return ranking.empty() ? std::vector<int32_t>() : ranking.front().LapRecordsSeconds;
}
void DungeonModel::ClearScoreRankings() {
    RankingStorage.Delete();
    DungeonReplayStorage.DeleteAll();
}

// ── a run that cannot go on

ValidateResultType DungeonModel::ValidateSuspendedRun() const {
    if (const auto result = InterruptionManager.Validate(); result != ValidateResultType::Success) return result;
    const auto run = InterruptionManager.Read().value().DungeonInterruptionData.value();
    const auto* dungeon = Masters().GetDungeon(run.DungeonId);
    const bool isKnown =
        dungeon && run.FloorNumber <= dungeon->FloorCount && Masters().GetCharacter(run.PlayerCharacterMasterId);
    return isKnown ? ValidateResultType::Success : ValidateResultType::VersionDifference;
}

bool DungeonModel::RescueItemsFromDungeonInterruptionData() const {
    std::optional<PackedInterruptionData> record;
    try {
        record = InterruptionManager.Read();
    } catch (const FormatException&) {  // it is set aside
    }
    if (!record || !record->DungeonInterruptionData) return false;
    const auto& player = record->DungeonInterruptionData->PlayerInterruptionData;
    std::vector<Item> items;
    std::vector<int32_t> equipped;
    for (const auto& held : player.Items) {
        const auto* master = Masters().GetItem(held.Item.ItemMasterId);
        if (!master || master->Type == ItemCategoryType::Crystal) continue;  // none: the game has lost it since
        items.push_back(held.Item);
        if (!held.Item.IsCursed && std::ranges::count(player.EquipmentItemIds, held.Item.Id))
            equipped.push_back(held.Item.Id);
    }
    if (items.empty()) return false;

    // A baggage that the run may have left at home is not replaced. The rescue is repeated when the game is killed
    // before the record is deleted; then the items are the last ones of the baggage or the storehouse.
    auto& home = *Parent.ItemModel;
    const auto* dungeon = Masters().GetDungeon(record->DungeonInterruptionData->DungeonId);
    if ((dungeon && dungeon->CanBringItem) || home.BaggageItems().Count() == 0)
        home.MovePlayerBaggageFromDungeonToHome(equipped, items);
    else if (!EndsWith(home.BaggageItems().Items(), items) && !EndsWith(home.StorehouseItems().Items(), items))
        home.MovePlayerBaggageFromDungeonToStorehouse(items);
    return true;
}

// A record from which nothing was rescued stays for whoever can read it.
bool DungeonModel::RescueSuspendedRun() const {
    const bool isRescued = RescueItemsFromDungeonInterruptionData();
    isRescued ? InterruptionManager.Delete() : InterruptionManager.SetAside();
    return isRescued;
}

// ── the list of dungeons

ActionRecordDungeon DungeonModel::GetRecord(int32_t dungeonMasterId) const {
    if (const auto* record = Repository().DungeonRecords.TryGetItem(dungeonMasterId)) return *record;
    ActionRecordDungeon record;
    record.MasterId = dungeonMasterId;
    record.Unlocked = true;
    return record;
}
const Subject<const InventoryItemChangedArg<ActionRecordDungeon>&>& DungeonModel::UnlockedChanged() const {
    return Repository().DungeonRecords.Changed();
}
int32_t DungeonModel::GetCompletedFloorNumber(int32_t dungeonMasterId) const {
    return GetRecord(dungeonMasterId).CompletedFloorNumber;
}
int32_t DungeonModel::GetAchievedCount(int32_t dungeonMasterId) const {
    return GetRecord(dungeonMasterId).AchievedCount;
}
int32_t DungeonModel::GetTotalPlayCount(int32_t dungeonMasterId) const {
    return GetRecord(dungeonMasterId).TotalPlayCount;
}

bool DungeonModel::IsUnlocked(int32_t dungeonId) const {
    const auto* master = Masters().GetDungeon(dungeonId);
    return (master && !master->UnlockCondition) || Repository().DungeonRecords.GetItem(dungeonId).Unlocked;
}
void DungeonModel::UnlockDungeon(int32_t dungeonId) {
    auto record = GetRecord(dungeonId);
    record.Unlocked = true;
    Change({SyncDifferenceItem::Update(&SyncRepository::DungeonRecords, record)});
}
bool DungeonModel::IsNew(int32_t masterId) const {
    const auto& seen = Repository().DungeonLineupIds;
    return IsUnlocked(masterId) && seen.Count() > 0 && !seen.TryGetItem(masterId);
}
// After the first run, the dungeons that were unlocked by then are no longer new.
SyncDifferenceItem DungeonModel::GetUpdateLineup(int32_t dungeonMasterId) const {
    auto seen = Repository().DungeonLineupIds.Items();
    if (seen.empty()) {
        for (const auto& dungeon : Masters().Dungeons())
            if (IsUnlocked(dungeon.Id)) seen.push_back({dungeon.Id});
    } else {
        seen.push_back({dungeonMasterId});
    }
    return SyncDifferenceItem::Reset(&SyncRepository::DungeonLineupIds, std::move(seen));
}
std::vector<const DungeonMaster*> DungeonModel::GetDungeonItems() const {
    std::vector<const DungeonMaster*> shown;
    for (const auto& dungeon : Masters().Dungeons())
        if (!dungeon.IsOneTime || GetAchievedCount(dungeon.Id) < 1) shown.push_back(&dungeon);
    std::ranges::stable_sort(shown, {}, &DungeonMaster::Order);
    return shown;
}

std::map<DungeonClearType, bool> DungeonModel::GetDungeonClearStatus(int32_t dungeonMasterId) const {
    using enum DungeonClearType;
    const auto& dungeon = *Masters().GetDungeon(dungeonMasterId);
    const auto record = GetRecord(dungeonMasterId);
    std::map<DungeonClearType, bool> status{{Clear, record.AchievedCount > 0}};
    if (dungeon.IsNormal()) {
        status[SpecialClear] = record.SpecialAchievedCount > 0;
        if (dungeon.Checkpoint) status[SpecialClearFromCheckpoint] = record.SpecialAchievedCountFromCheckpoint > 0;
    }
    if (dungeon.IsTimeAttack())
        status[TargetTimeCleared] = IsAchievedTimeAttack() && Repository().DungeonRecords.TryGetItem(dungeonMasterId);
    return status;
}
std::optional<SealType> DungeonModel::GetSealed(const DungeonMaster& dungeonMaster) const {
    return KeepsSeals(dungeonMaster) ? std::optional(GetRecord(dungeonMaster.Id).Sealed) : std::nullopt;
}
const Checkpoint* DungeonModel::TryStartFromCheckpoint(int32_t dungeonMasterId) const {
    const auto& checkpoint = Masters().GetDungeon(dungeonMasterId)->Checkpoint;
    const int32_t completed = GetCompletedFloorNumber(dungeonMasterId);
    return checkpoint && completed != 0 && completed + 1 >= checkpoint->FloorNumber ? &*checkpoint : nullptr;
}

// ── rewards

const GiftMaster* DungeonModel::GetDungeonReward(int32_t characterMasterId, int32_t dungeonMasterId,
                                                 int32_t floorNumber) const {
    const auto& dungeon = *Masters().GetDungeon(dungeonMasterId);
    const auto reward = std::ranges::find(dungeon.DungeonRewards, floorNumber, [&](const DungeonReward& row) {
        return row.FloorNumber.value_or(dungeon.FloorCount);
    });
    if (reward == dungeon.DungeonRewards.end()) return nullptr;
    const auto* gift = reward->GiftMaster();
    for (const auto& own : reward->GiftForEachCharacters)
        if (!gift && own.CharacterMasterId == characterMasterId) gift = own.GiftMaster();
    return gift && !Repository().OpenedDungeonRewardGiftIds.TryGetItem(gift->Id) ? gift : nullptr;
}
void DungeonModel::OpenDungeonReward(int32_t giftMasterId) {
    const auto* gift = Masters().GetGift(giftMasterId);
    if (!gift || Repository().OpenedDungeonRewardGiftIds.TryGetItem(giftMasterId)) return;
    std::vector<SyncDifferenceItem> changes{
        SyncDifferenceItem::Add(&SyncRepository::OpenedDungeonRewardGiftIds, Id{giftMasterId})};
    for (const auto& item : gift->Items)
        if (item.ItemMaster()->Type == ItemCategoryType::Headgear)
            changes.push_back(SyncDifferenceItem::Add(&SyncRepository::AcquiredItemIds, Id{item.ItemMasterId}));
    Parent.ItemModel->AddStorehouseItems(gift->Items, changes);
}

bool DungeonModel::IsAchievedTimeAttack() const {
    return Repository().IsAchievedTimeAttack.Item();
}
void DungeonModel::OpenTimeAttackReward(int32_t giftMasterId) {
    const auto* gift = Masters().GetGift(giftMasterId);
    if (!gift || IsAchievedTimeAttack()) return;
    Parent.ItemModel->AddStorehouseItems(gift->Items,
                                         {SyncDifferenceItem::Update(&SyncRepository::IsAchievedTimeAttack, true)});
}

// ── the first steps

std::optional<int32_t> DungeonModel::FindTutorialDungeonMasterId() const {
    for (const auto& dungeon : Masters().Dungeons())
        if (dungeon.IsTutorial()) return dungeon.Id;
    return {};
}
bool DungeonModel::IsTutorialCleared() const {
    const auto id = FindTutorialDungeonMasterId();
    return id && GetAchievedCount(*id) > 0;
}
bool DungeonModel::IsOpeningRead() const {
    return Repository().IsOpeningRead.Item();
}
void DungeonModel::SetOpeningRead() {
    Change({SyncDifferenceItem::Update(&SyncRepository::IsOpeningRead, true)});
}

}  // namespace pelmora
