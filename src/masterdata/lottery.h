// Draws from the tables. Two rules stand side by side, and runs were recorded with both: weights are drawn from 1 and
// the first running sum that reaches the draw wins; the chances of bonus abilities are drawn from 0, and the first
// running sum above it wins.
#pragma once
#include <cstdint>
#include <optional>
#include <span>

#include "base/random.h"
#include "masterdata/owned_item.h"

namespace pelmora {

class MasterRepository;
struct ItemMaster;

// The index that a single draw picks; the first one, without a draw, when the weights add up to nothing.
int32_t ChooseWithProbability(std::span<const int32_t> weights, RandomBase& random);

// The bonus ability of a new item: of its category, and of its rank plus an offset drawn from the given chances.
std::optional<BonusAbility> LotteryAbility(const MasterRepository& masters,
                                           std::span<const BonusAbilityRankLotteryItem> rankItems,
                                           const ItemMaster& item, RandomBase& random);
int32_t GetRandomValue(std::span<const BonusAbilityRankLotteryItem> rankItems, RandomBase& random);
std::optional<BonusAbility> GetRandomAbility(const BonusAbilityLotteryMaster& lottery, int32_t rank,
                                             RandomBase& random);

// Draws until there is another ability than the old one, or more of it. Nothing when the rank has neither.
std::optional<BonusAbility> RedrawAbility(const MasterRepository& masters, int32_t rank, const Ability& old,
                                          const ItemMaster& item, RandomBase& random);

}  // namespace pelmora
