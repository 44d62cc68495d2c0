#include "gamemodels/run_records.h"

#include <algorithm>
#include <limits>

#include "base/format_exception.h"
#include "base/repository.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"
#include "masterdata/game_setting.h"
#include "masterdata/item.h"
#include "masterdata/master_repository.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"

namespace pelmora {

// ── suspended

void InterruptionManager::Save(const DungeonInterruptionData& data, const ReplayManager& replay) const {
    PackedInterruptionDataStorage::Save({data, replay.CreateDungeonReplayInterruptionData()});
}

namespace {
void ThrowIfMalformed(const std::optional<DungeonReplayInterruptionData>& replay) {
    if (!replay) return;
    for (const auto* buffer : {&replay->Primary, &replay->Secondary, &replay->BossDeath})
        (void)ReplayBuffer::From(*buffer);  // reads all of it
}
}  // namespace

// A record of any stated version is accepted: rows that are no longer in the tables are left out of the run.
ValidateResultType InterruptionManager::Validate() const {
    try {
        const auto record = Read();
        if (!record || !record->DungeonInterruptionData) return ValidateResultType::Error;
        ThrowIfMalformed(*record->DungeonInterruptionData);
        ThrowIfMalformed(record->DungeonReplayInterruptionData);
        return record->DungeonInterruptionData->Version == 0 ? ValidateResultType::VersionDifference
                                                             : ValidateResultType::Success;
    } catch (const FormatException&) {
        return ValidateResultType::Error;
    }
}
void ThrowIfMalformed(const DungeonInterruptionData& data) {
    const auto isCharacter = [](const CharacterInterruptionData& character) {
        for (const auto& status : ParseStoredStatuses(character.StatusData)) {
            ThrowIfOutOfRange(status.ElapsedTurns, "elapsed_turns");
            ThrowIfOutOfRange(status.Params, "value");
        }
        return character.Dir >= Dir::N && character.Dir <= Dir::NW;
    };
    const auto isEnemy = [&](const EnemyInterruptionData& enemy) {
        return isCharacter(enemy) && enemy.StrategyType >= StrategyType::Normal &&
               enemy.StrategyType <= StrategyType::AttributeChanger;
    };
    if (data.FloorNumber < 1 || data.GameLogicRandomState.size() != 16 || !isCharacter(data.PlayerInterruptionData) ||
        !std::ranges::all_of(data.EnemyInterruptionDataArray, isEnemy))
        throw FormatException("no run was ever like this");
}

// ── over

// A receipt outlives its result when the game is killed between the two deletions. The next result must not find it.
void DungeonResultManager::Save(const DungeonResultData& data) const {
    _receipt.Delete();
    DungeonResultStorage::Save(data);
}
void DungeonResultManager::Delete() const {
    DungeonResultStorage::Delete();
    _receipt.Delete();
}
DungeonResultReceipt DungeonResultManager::FixReceipt(const DungeonResultReceipt& fresh) const {
    try {
        if (const auto stored = _receipt.Read()) return *stored;
    } catch (const FormatException&) {  // it is set aside
    }
    _receipt.Save(fresh);
    return fresh;
}

ValidateResultType DungeonResultManager::Validate() const {
    try {
        const auto record = Read();
        if (!record || !record->PlayerInterruptionData) return ValidateResultType::Error;
        return record->Version == kRecordVersion ? ValidateResultType::Success : ValidateResultType::VersionDifference;
    } catch (const FormatException&) {
        return ValidateResultType::Error;
    }
}

namespace {

using enum DungeonResultType;

bool IsEquipItem(const PlayerInterruptionData& player, const Item& item) {
    return std::ranges::count(player.EquipmentItemIds, item.Id) > 0;
}
std::optional<RewardItem> FindEquipped(const MasterRepository& masters, const PlayerInterruptionData& player,
                                       ItemCategoryType type) {
    for (const auto& held : player.Items) {
        const auto* master = masters.GetItem(held.Item.ItemMasterId);
        if (master && master->Type == type && IsEquipItem(player, held.Item))
            return RewardItem{held.Item.ItemMasterId, held.Item.Value};
    }
    return {};
}

// A boss rush costs nothing that came from home. Elsewhere giving up loses everything; after a defeat the equipped
// weapon and shield and the feed are kept.
bool IsTakenHome(const DungeonResultData& data, const DungeonMaster& dungeon, const Item& item, ItemCategoryType type,
                 bool isEquipped) {
    const auto result = data.ResultType;
    if (type == ItemCategoryType::Crystal) return false;
    if (dungeon.DungeonType == DungeonType::BossRush) return result == GameClear || item.Id < data.InitialItemIdCounter;
    const bool isOrdinary =
        dungeon.DungeonType == DungeonType::Normal || dungeon.DungeonType == DungeonType::TimeAttack;
    if (dungeon.DungeonType == DungeonType::Puzzle || result == GiveUp || result == GiveUpInPuzzle ||
        (result == GameOver && !isOrdinary))
        return false;
    if (type == ItemCategoryType::Feed || result == GameClear || result == EscapeWithAllItems) return true;
    const bool isArms = type == ItemCategoryType::Weapon || type == ItemCategoryType::Shield;
    return isEquipped && (isArms || result == EscapeWithOnlyEquipments);
}

}  // namespace

bool KeepsSeals(const DungeonMaster& dungeon) {
    return dungeon.IsNormal() || dungeon.IsTimeAttack() || dungeon.IsBossRush();
}

DungeonResult GetDungeonResult(const MasterRepository& masters, const DungeonResultData& data, DateTime now) {
    DungeonResult result{CreateAdventureResult(masters, data, now)};
    const auto* dungeon = masters.GetDungeon(data.DungeonId);
    if (!dungeon) return result;
    const auto& player = data.PlayerInterruptionData.value();
    for (const auto& held : player.Items) {
        const auto& item = held.Item;
        const auto* master = masters.GetItem(item.ItemMasterId);
        const bool isEquipped = IsEquipItem(player, item);
        if (!master || !IsTakenHome(data, *dungeon, item, master->Type, isEquipped)) continue;
        SetRepository(result.BaggageItems.emplace_back(item), masters);
        if (isEquipped) (item.IsCursed ? result.CursedEquippedItemIds : result.EquippedItemIds).push_back(item.Id);
    }
    return result;
}

AdventureResult CreateAdventureResult(const MasterRepository& masters, const DungeonResultData& data, DateTime now) {
    const auto& player = data.PlayerInterruptionData.value();
    const auto& setting = *masters.DungeonSettingMaster();
    const auto* dungeon = masters.GetDungeon(data.DungeonId);
    const bool isClear = data.ResultType == GameClear;

    int64_t score = player.Gold + int64_t(setting.FloorReachingBonusScore) * std::max(0, data.FloorNumber - 1);
    if (isClear) score += setting.FloorAchievementBonusScore;
    for (const auto& held : player.Items)
        if (const auto* master = masters.GetItem(held.Item.ItemMasterId))
            score += master->GetSellingPrice(held.Item.Value);
    int32_t level = 1;
    for (const auto& row : masters.PlayerExps())
        if (row.Exp <= player.Exp) level = std::max(level, row.Level);

    AdventureResult result{
        .DungeonMasterId = data.DungeonId,
        .CharacterMasterId = data.PlayerCharacterMasterId,
        .ResultType = data.ResultType,
        .ResultContent = data.ResultOutlineMessage,
        .Level = level,
        .Exp = player.Exp,
        .MaxHp = player.MaxHp,
        .Power = player.Power,
        .MaxPower = player.MaxPower,
        .Gold = player.Gold,
        .Weapon = FindEquipped(masters, player, ItemCategoryType::Weapon),
        .Shield = FindEquipped(masters, player, ItemCategoryType::Shield),
        .Accessory = FindEquipped(masters, player, ItemCategoryType::Accessory),
        .ElapsedTurns = data.DungeonTurnCount,
        .ElapsedSeconds = data.ElapsedTime,
        .CompletedFloorNumber = isClear ? data.FloorNumber : data.FloorNumber - 1,
        .LapRecordsSeconds = data.LapRecordsSeconds,
        .Score = int32_t(std::min<int64_t>(score, std::numeric_limits<int32_t>::max())),
        .IsSkinDiving = player.IsSkinDiving,
        .IsStartFromCheckpoint = data.IsStartFromCheckpoint,
        .Date = now,
        .HeadgearId = player.EquippedHeadgearMasterId,
        .Sealed = isClear && dungeon && KeepsSeals(*dungeon) ? player.Sealing : SealType::None,
        .AppInternalVersion = kCurrentRankingDataVersion,
    };
    SetRepository(result, masters);
    return result;
}

}  // namespace pelmora
