#pragma once
#include "base/record.h"
#include "masterdata/masters.h"

namespace pelmora {

struct DungeonMaster;
struct ExpeditionMaster;
struct ItemMaster;
struct ProductMaster;

enum class UnlockConditionType : int32_t { Dungeon = 1, Expedition = 2, Paid = 3 };

// What must be done before something is offered. None: it is there from the start.
struct UnlockCondition : Family<UnlockConditionType, struct UnlockConditionDungeon, struct UnlockConditionExpedition,
                                struct UnlockConditionPaid> {};

struct UnlockConditionDungeon : MemberOf<UnlockCondition, UnlockConditionType::Dungeon> {
    int32_t DungeonMasterId = 0;
    int32_t Count = 0;
    FIELDS(DungeonMasterId, Count)
    MASTERS
    const pelmora::DungeonMaster* DungeonMaster() const;
};

struct UnlockConditionExpedition : MemberOf<UnlockCondition, UnlockConditionType::Expedition> {
    int32_t ExpeditionMasterId = 0;
    int32_t Count = 0;
    FIELDS(ExpeditionMasterId, Count)
    MASTERS
    const pelmora::ExpeditionMaster* ExpeditionMaster() const;
};

struct UnlockConditionPaid : MemberOf<UnlockCondition, UnlockConditionType::Paid> {
    int32_t ProductMasterId = 0;
    FIELDS(ProductMasterId)
    MASTERS
    const pelmora::ProductMaster* ProductMaster() const;
};

// The product whose purchase meets the condition; null for all other conditions and for none.
const ProductMaster* GetUnlockingForProductMaster(const UnlockCondition* condition);

enum class RequiredItemType : int32_t { Ticket = 0, Free = 2 };

// What an expedition costs.
struct RequiredItem : Family<RequiredItemType, struct RequiredItemTicket, struct RequiredItemFree> {};

struct RequiredItemTicket : MemberOf<RequiredItem, RequiredItemType::Ticket> {
    int32_t TicketCount = 0;
    FIELDS(TicketCount)
};

struct RequiredItemFree : MemberOf<RequiredItem, RequiredItemType::Free> {
    int32_t DailyLimitCount = 0;
    FIELDS(DailyLimitCount)
};

// An item to be handed over, with its amount, charges or upgrade.
struct RewardItem {
    int32_t ItemMasterId = 0;
    int32_t Value = 0;
    FIELDS(ItemMasterId, Value)
    MASTERS
    const pelmora::ItemMaster* ItemMaster() const;
};

}  // namespace pelmora
