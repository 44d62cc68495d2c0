#pragma once
#include "base/date_time.h"
#include "base/record.h"
#include "masterdata/condition.h"
#include "savedata/interruption.h"
#include "savedata/result.h"

namespace pelmora {

// A finished run as the rankings show it.
struct AdventureResult {
    int32_t Rank = 0;  // in its dungeon; 1 is the best
    std::optional<bool> IsProtectedInternal;
    int32_t DungeonMasterId = 0;
    int32_t CharacterMasterId = 0;
    DungeonResultType ResultType{};
    std::string ResultContent;
    int32_t Level = 0;
    int32_t Exp = 0;
    int32_t MaxHp = 0;
    int32_t Power = 0;
    int32_t MaxPower = 0;
    int32_t Gold = 0;
    std::optional<RewardItem> Weapon;
    std::optional<RewardItem> Shield;
    std::optional<RewardItem> Accessory;
    int32_t ElapsedTurns = 0;
    int32_t ElapsedSeconds = 0;
    int32_t CompletedFloorNumber = 0;
    std::vector<int32_t> LapRecordsSeconds;
    int32_t Score = 0;
    bool IsSkinDiving = false;
    bool IsStartFromCheckpoint = false;
    DateTime Date;
    std::optional<int32_t> HeadgearId;
    SealType Sealed{};
    int32_t AppInternalVersion = 0;
    FIELDS(IsProtectedInternal, DungeonMasterId, CharacterMasterId, ResultType, ResultContent, Level, Exp, MaxHp, Power,
           MaxPower, Gold, Weapon, Shield, Accessory, ElapsedTurns, ElapsedSeconds, CompletedFloorNumber,
           LapRecordsSeconds, Score, IsSkinDiving, IsStartFromCheckpoint, Date, HeadgearId, Sealed, AppInternalVersion)
    UNSTORED(Rank)
    bool IsProtected() const { return IsProtectedInternal.value_or(false); }
    std::string ReplayDataFileNamePrefix() const;  // the moment in UTC, such as "20190304220809"
};
constexpr int32_t kCurrentRankingDataVersion = 2;  // the AppInternalVersion of new results

struct RankingItem {
    int32_t DungeonMasterId = 0;
    std::vector<AdventureResult> Items;
    FIELDS(DungeonMasterId, Items)
};

struct Ranking {
    std::vector<RankingItem> Items;
    FIELDS(Items)
};

}  // namespace pelmora
