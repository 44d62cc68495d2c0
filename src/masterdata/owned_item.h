#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/masters.h"

namespace pelmora {

struct ItemMaster;

// The extra ability with which an item was found.
struct BonusAbility {
    int32_t CorrectedRank = 0;
    std::optional<pelmora::Ability> Ability;
    FIELDS(CorrectedRank, Ability)
};

// An item that somebody owns. Value is its upgrade, amount or charges, as its category has it.
struct Item {
    int32_t Id = 0;
    int32_t ItemMasterId = 0;
    int32_t Value = 0;
    std::optional<pelmora::BonusAbility> BonusAbility;
    bool IsCursed = false;
    FIELDS(Id, ItemMasterId, Value, BonusAbility, IsCursed)
    MASTERS
    const pelmora::ItemMaster* ItemMaster() const;
    std::optional<int32_t> Offense() const;  // of a weapon
    std::optional<int32_t> Defense() const;  // of a shield
};

}  // namespace pelmora
