/*
 * Decides what the player does with its bag while nothing more urgent is at hand. Each step reads
 * the current sight and gives back one action or none, so the caller can move on to its next idea.
 * Finds and bag items are measured on the same scale of worth, which both admits a find and names
 * what is given up for it. Nothing is remembered here, so a job of several actions takes several
 * calls.
 */
#include "item_uses.h"
#include "masterdata/skill_type.h"
#include "savedata/player_act_type.h"
#include "sensible_player.h"

namespace pelmora::balance {

namespace {

PlayerActRecord UseOn(const DungeonItem& item, const Player& self, const DungeonItem* target = nullptr) {
    return {PlayerActType::UseOwnItem, self.Dir, item.Id, target ? target->Id : 0};
}

// An unidentified weapon or shield must win by more than 10: a score of 78 replaces a worn 65 but
// not a worn 70. A tie keeps what is worn, and an empty slot counts as 0.
bool IsBetterGear(const DungeonItem& item, const Player& self) {
    if (UseOf(item).Use != Use::Gear) return false;
    const auto worn = self.GetEquipment(item.Type());
    return GearScore(item) > (worn ? GearScore(*worn) : 0) + (item.IsUnidentified() ? 10 : 0);  // it may be cursed
}

// Of a place in the bag. Each further item of one use is worth less; what is of no use can still be sold.
int32_t WorthInBag(const DungeonItem& item, const Player& self) {
    if (self.IsEquipItem(item) || IsBetterGear(item, self)) return 100;
    const auto use = UseOf(item);
    if (use.Use == Use::Uncurse && std::ranges::any_of(self.EquippedItems(), &DungeonItem::IsCursed)) return 100;
    // Gear that is no improvement and wands with a value below 1 end up here too. A price of 300
    // gives 15 and 500 or more gives 25, while less than 20 gives 0, which IsWanted turns down.
    if (use.Worth == 0) return std::min(25, item.Master().BaseSellingPrice / 20);
    // Counting only lower ids ranks the items of one use. From a worth of 90 the third is left
    // with 78; for Leave, 80 drops to 30 and then to -20.
    const auto earlier = std::ranges::count_if(
        self.Items(), [&](const ItemRef& other) { return other->Id < item.Id && UseOf(*other).Use == use.Use; });
    return use.Worth - int32_t(earlier) * (use.Use == Use::Leave ? 50 : 6);
}
// The bag must not be empty, since the result is dereferenced. Among equals the first in the bag
// is chosen.
const DungeonItem& LeastWorthy(const Player& self) {
    return **std::ranges::min_element(self.Items(), {}, [&](const ItemRef& item) { return WorthInBag(*item, self); });
}

}  // namespace

Command SensiblePlayer::Eat() const {
    const auto& self = _sight.Self();
    if (self.Satiety() > 50) return {};
    const auto foods = CollectItems(self, Use::Food);
    if (foods.empty()) return {};
    const auto& food = *std::ranges::max(foods, {}, [](const DungeonItem* item) { return UseOf(*item).Worth; });
    // A full bag is a second reason to eat, but only for bread that fits whole: at a satiety of
    // 40, bread that restores 50 needs a maximum of at least 90.
    const bool makesRoom = self.BaggageIsFull() && _sight.Enemies().empty() && food.HasSkill(SkillType::Bread) &&
                           self.Satiety() + food.Skill().GetValue(0) <= self.MaxSatiety();
    const int32_t limit = food.HasSkill(SkillType::Bread) ? 15 : 3;
    return self.Satiety() <= limit || makesRoom ? Command(UseOn(food, self)) : std::nullopt;
}

Command SensiblePlayer::Equip() const {
    const auto& self = _sight.Self();
    const auto score = [](const DungeonItem& item) { return UseOf(item).Use == Use::Gear ? GearScore(item) : 0; };
    const DungeonItem* best = nullptr;
    for (const auto& item : self.Items()) {
        if (!item->CanEquip()) continue;
        const auto worn = self.GetEquipment(item->Type());
        // Unidentified gear other than weapons and shields can't be compared, so it goes only into
        // an empty slot, and its score of 0 lets known gear go first.
        const bool isDue = IsBetterGear(*item, self) || (!worn && UseOf(*item).Use == Use::Unknown);
        // A cursed piece blocks its slot. Comparing scores across slots only settles which piece
        // goes on first.
        if (isDue && !(worn && worn->IsCursed) && (!best || score(*item) > score(*best))) best = item.get();
    }
    return best ? Command(UseOn(*best, self)) : std::nullopt;
}

Command SensiblePlayer::UseInPeace() const {
    const auto& self = _sight.Self();
    if (!_sight.Enemies().empty()) return {};
    const auto worn = [&](auto test) -> const DungeonItem* {
        for (const auto* item : {&self.EquippedShield, &self.EquippedWeapon, &self.EquippedAccessory})
            if (*item && test(**item)) return item->get();
        return nullptr;
    };
    const auto canUpgrade = [](const ItemRef& gear) { return gear && gear->CanUpgradeStrength(); };
    const auto unknown = CollectItems(self, Use::Unknown);
    for (const auto* place : {&self.Items(), &self.Crystals()})
        for (const auto& item : *place) {
            if (!CanUse(self, *item)) continue;
            const DungeonItem* target = nullptr;
            bool isDue = false;
            switch (UseOf(*item).Use) {
                case Use::Grow:
                    isDue = true;
                    break;
                case Use::Sharpen:
                    isDue = canUpgrade(self.EquippedWeapon);
                    break;
                case Use::Polish:
                    isDue = canUpgrade(self.EquippedShield);
                    break;
                case Use::RestorePower:
                    isDue = self.Power < self.MaxPower;
                    break;
                case Use::Mend:
                    target = worn([](const DungeonItem& gear) { return gear.Value() < -1; });
                    break;
                case Use::Uncurse:
                    target = worn([](const DungeonItem& gear) { return gear.IsCursed; });
                    break;
                case Use::Identify:
                    target = unknown.empty() ? nullptr : unknown.front();
                    break;
                case Use::Unknown:  // drunk or read to find out; a recipe may ask for an item
                    // Exactly 80 % of health is not enough. The bag needs a second item to serve
                    // as the target, and with a usable item that identifies, nothing is tried out.
                    isDue = item->IsTypeAny(ItemCategoryType::Potion, ItemCategoryType::Magic) &&
                            self.Hp() * 10 > self.MaxHp() * 8 && self.Items().size() > 1 &&
                            !FindItem(self, Use::Identify);
                    // The target is the last item, or the first if the last is the one being used,
                    // so no item is its own target.
                    if (isDue) target = self.Items()[item == self.Items().back() ? 0 : self.Items().size() - 1].get();
                    break;
                default:
                    break;
            }
            if (isDue || target) return UseOn(*item, self, target);
        }
    return {};
}

bool SensiblePlayer::IsWanted(const DungeonItem& item) const {
    const auto& self = _sight.Self();
    if (self.CanAddItem(item)) return item.IsGold() || WorthInBag(item, self) > 0;
    // The margin prevents swaps between items of nearly equal worth: against a least worth of 20,
    // a find needs at least 33.
    return !item.IsCrystal() && WorthInBag(item, self) > WorthInBag(LeastWorthy(self), self) + 12;
}

Command SensiblePlayer::TakeUnderfoot() const {
    const auto& self = _sight.Self();
    const auto* item = _sight.ItemUnderfoot();
    if (!item || !IsWanted(*item)) return {};
    if (self.CanAddItem(*item)) return PlayerActRecord{PlayerActType::TakeFootItem, self.Dir};
    return PlayerActRecord{PlayerActType::SwapFootItem, self.Dir, LeastWorthy(self).Id};
}

}  // namespace pelmora::balance
