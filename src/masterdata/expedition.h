#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/condition.h"
#include "masterdata/floor.h"
#include "masterdata/item.h"
#include "masterdata/owned_item.h"

namespace pelmora {

// An expedition: paid for at home, it brings rewards without a run.
struct ExpeditionMaster {
    int32_t Id = 0;
    int32_t Order = 0;
    std::string Name;
    std::string Description;
    int32_t ImageId = 0;
    int32_t MapChipId = 0;
    DungeonBgmType Bgm{};
    std::string UnlockMessage;
    std::shared_ptr<pelmora::UnlockCondition> UnlockCondition;
    std::shared_ptr<pelmora::RequiredItem> RequiredItem;
    std::optional<pelmora::JustOnceItemLotteryTable> JustOnceItemLotteryTable;
    std::vector<std::shared_ptr<ItemLottery>> Rewards;
    std::optional<std::vector<BonusAbilityRankLotteryItem>> BonusAbilityRankLotteryItems;  // none: no bonus abilities
    std::string Memo;
    FIELDS(Id, Order, Name, Description, ImageId, MapChipId, Bgm, UnlockMessage, UnlockCondition, RequiredItem,
           JustOnceItemLotteryTable, Rewards, BonusAbilityRankLotteryItems, Memo)
    REQUIRED(RequiredItem, Rewards)
    MASTERS
    int32_t RequiredTicketCount() const;  // 0 when it costs none
    std::optional<BonusAbility> LotteryAbility(const ItemMaster& item, RandomBase& random) const;
};

struct ExpeditionReward {
    pelmora::Item Item;
    bool IsRare = false;
};

// The rewards of expeditions, in the order in which they were drawn.
struct ExpeditionResult {
    std::vector<ExpeditionReward> Rewards;
    const pelmora::ExpeditionMaster* ExpeditionMaster = nullptr;
};

}  // namespace pelmora
