#pragma once
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"
#include "dungeon/skills/items/item_identification.h"
#include "dungeon/skills/skill_base.h"
#include "masterdata/item.h"
#include "savedata/interruption.h"

namespace pelmora {

class AliasMaker;
class MasterRepository;
struct DungeonMaster;

// One item of a run. Its value is what its category makes of it: an upgrade, a count, charges, gold.
class DungeonItem {
public:
    DungeonItem(int32_t id, const ItemMaster& master, std::optional<pelmora::BonusAbility> bonus, int32_t value);

    const int32_t Id;
    const ItemMaster& Master() const { return _master; }
    int32_t MasterId() const { return _master.Id; }
    ItemCategoryType Type() const { return _master.Type; }
    bool IsType(ItemCategoryType type) const { return _master.Type == type; }
    template <class... T>
    bool IsTypeAny(T... types) const {
        return (IsType(types) || ...);
    }
    bool IsArrow() const { return IsType(ItemCategoryType::Arrow); }
    bool IsWand() const { return IsType(ItemCategoryType::Wand); }
    bool IsGold() const { return IsType(ItemCategoryType::Gold); }
    bool IsCrystal() const { return IsType(ItemCategoryType::Crystal); }
    bool CanEquip() const { return pelmora::CanEquip(Type()); }
    int32_t ImageId() const { return _master.ImageId; }
    int32_t Strength() const { return _master.Strength; }
    int32_t Order() const { return _master.Order(); }

    const SkillBase& Skill() const { return _skill; }
    bool HasSkill(SkillType type) const { return _skill.SkillId() == type; }

    const Property<int32_t>& ValueChanged() const { return _value; }
    int32_t Value() const { return _value; }
    void SetValue(int32_t value) { _value = value; }
    void IncreaseValue(int32_t n) { _value = Value() + n; }
    void DecreaseValue(int32_t n) { _value = Value() - n; }
    void Repair();
    bool CanUpgradeStrength() const;
    bool UpgradeStrength(int32_t delta);
    bool DowngradeStrength(int32_t delta, int32_t lowerLimit);
    ItemRef RemoveOne(MainSystem& sys);  // of a stack

    std::optional<pelmora::BonusAbility> BonusAbility;
    std::optional<Ability> TemporaryAbility;
    bool HasAbility(AbilityType type) const { return !GetAbilityValues(type).empty(); }
    std::vector<int32_t> GetAbilityValues(AbilityType type) const;
    int32_t GetAbilitySumValue(AbilityType type) const;
    bool RedrawBonusAbility(MainSystem& sys, int32_t rankUpProbability);

    bool IsCursed = false;
    std::optional<int32_t> MimicEnemyId;
    bool IsMimic() const { return MimicEnemyId.has_value(); }

    // IdentifiedIndirectly: through another item of its kind. The value of a wand or accessory then stays unknown.
    pelmora::ItemIdentificationState IdentificationState{};
    std::string Alias;
    void SetUnidentified(pelmora::ItemIdentificationState state, const AliasMaker* aliases);
    bool IsUnidentified() const;
    void IdentifyDirectly() { IdentificationState = ItemIdentificationState::IdentifiedDirectly; }
    void IdentifyIndirectly();
    std::string Desc() const;
    std::string TrueNameWithColor() const;
    std::string DisplayNameWithColor() const;

    Item ToItem() const;
    ItemInterruptionData ToInterruptionData(Loc loc, bool isDiscovered) const;

private:
    bool IsKindOnlyKnown() const;
    const ItemMaster& _master;
    Property<int32_t> _value;
    SkillBase _skill;
};

// Makes the items of one run and numbers them. IdentificationFlags has the categories that start identified; kinds that
// the player has identified since make no difference here.
class DungeonItemFactory {
public:
    int32_t ItemIdCounter = 1;
    ItemIdentificationType IdentificationFlags = ItemIdentificationType::All;
    const AliasMaker* Aliases = nullptr;

    ItemRef Create(const ItemMaster& master, const DungeonMaster& dungeon, int32_t floor, RandomBase& random);
    ItemRef Create(const ItemMaster& master, std::optional<BonusAbility> bonus, RandomBase& random);
    ItemRef CreateWithValue(const ItemMaster& master, int32_t value, std::optional<BonusAbility> bonus = {});
    ItemRef CreateWithValue(const DungeonItem& item, int32_t value);  // a known piece of the same kind
    // With the number that it had.
    ItemRef CreateFromItem(const Item& item, const ItemMaster& master);
    ItemRef CreateFromInterruptionData(const ItemInterruptionData& data, const ItemMaster& master);
    std::vector<ItemRef> CreateFromInterruptionData(const std::vector<ItemInterruptionData>& all,
                                                    const MasterRepository& masters);  // without unknown kinds
};

}  // namespace pelmora
