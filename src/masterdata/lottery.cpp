#include "masterdata/lottery.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "masterdata/dungeon.h"
#include "masterdata/expedition.h"
#include "masterdata/master_repository.h"

namespace pelmora {

namespace {

// The first whose running sum of chances exceeds a draw below the whole.
template <class Item>
const Item* Draw(std::span<const Item> items, int32_t whole, RandomBase& random) {
    int32_t left = random.Next(whole);
    for (const Item& item : items)
        if ((left -= item.Probability) < 0) return &item;
    return nullptr;
}

// Ranks above the highest count as that one; a rank between may have no table.
const BonusAbilityLotteryTable* FindTable(const BonusAbilityLotteryMaster& lottery, int32_t rank) {
    int32_t highest = INT32_MIN;
    for (const auto& table : lottery.LotteryTables) highest = std::max(highest, table.Rank);
    for (const auto& table : lottery.LotteryTables)
        if (table.Rank == std::min(rank, highest)) return &table;
    return nullptr;
}

}  // namespace

int32_t ChooseWithProbability(std::span<const int32_t> weights, RandomBase& random) {
    const auto sum = std::accumulate(weights.begin(), weights.end(), int64_t(0));
    if (sum >= INT32_MAX) throw std::overflow_error("the weights of a lottery are too large");
    if (sum <= 0) return 0;
    int32_t left = random.Next(1, int32_t(sum) + 1);
    for (size_t i = 0; i < weights.size(); i++)
        if ((left -= weights[i]) <= 0) return int32_t(i);
    return 0;
}

int32_t GetRandomValue(std::span<const BonusAbilityRankLotteryItem> rankItems, RandomBase& random) {
    const auto* item = Draw(rankItems, 100, random);
    return item ? item->Value : 0;
}

std::optional<BonusAbility> GetRandomAbility(const BonusAbilityLotteryMaster& lottery, int32_t rank,
                                             RandomBase& random) {
    const auto* table = FindTable(lottery, rank);
    const auto* item = table ? Draw(std::span(table->Items), 10'000, random) : nullptr;
    if (!item) return {};
    return BonusAbility{table->Rank, item->Ability};
}

std::optional<BonusAbility> LotteryAbility(const MasterRepository& masters,
                                           std::span<const BonusAbilityRankLotteryItem> rankItems,
                                           const ItemMaster& item, RandomBase& random) {
    const auto* lottery = masters.GetBonusAbilityLottery(item.Type);
    if (!lottery) return {};
    const int32_t rank = item.Rank + GetRandomValue(rankItems, random);
    return GetRandomAbility(*lottery, rank, random);
}

std::optional<BonusAbility> RedrawAbility(const MasterRepository& masters, int32_t rank, const Ability& old,
                                          const ItemMaster& item, RandomBase& random) {
    const auto isBetter = [&](const Ability& ability) { return ability.Id != old.Id || ability.Value > old.Value; };
    const auto* lottery = masters.GetBonusAbilityLottery(item.Type);
    const auto* table = lottery ? FindTable(*lottery, rank) : nullptr;
    if (!table || std::none_of(table->Items.begin(), table->Items.end(),
                               [&](const auto& entry) { return entry.Probability > 0 && isBetter(entry.Ability); }))
        return {};
    for (;;)
        if (const auto drawn = GetRandomAbility(*lottery, rank, random); drawn && isBetter(*drawn->Ability))
            return drawn;
}

std::optional<BonusAbility> DungeonMaster::LotteryAbility(const ItemMaster& item, int32_t floorNumber,
                                                          RandomBase& random) const {
    for (const auto& band : BonusAbilityRankLotteryTables)
        if ((floorNumber -= band.MaxFloor) <= 0) return pelmora::LotteryAbility(*_masters, band.Items, item, random);
    return {};
}

std::optional<BonusAbility> ExpeditionMaster::LotteryAbility(const ItemMaster& item, RandomBase& random) const {
    if (!BonusAbilityRankLotteryItems) return {};
    return pelmora::LotteryAbility(*_masters, *BonusAbilityRankLotteryItems, item, random);
}

}  // namespace pelmora
