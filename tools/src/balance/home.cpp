/*
 * Readies the player's belongings for the next run by way of the item and shop models. Pack puts
 * everything into the storehouse, wears the best gear, sells what has no use, buys missing gear
 * and then works through the wish list, from the storehouse first and from the shop second. The
 * order matters, since the first sale brings in gold for the purchases, and the second, which
 * trims the storehouse, must wait until the baggage is filled. All steps work on the same item
 * model, so each sees what the one before has changed.
 */
#include "career.h"
#include "gamemodels/character_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "item_uses.h"
#include "masterdata/shop.h"

namespace pelmora::balance {

namespace {

constexpr int32_t kFreePlaces = 4;      // of the baggage, for the first finds
constexpr int32_t kGoldReserve = 1000;  // for the next try, since a fall brings no gold home

// What is taken along and how many, the most important first. What is missing is bought as far as the gold goes.
struct Wish {
    balance::Use Use;
    // The total to have in the baggage, not a number to add. Rows that repeat a use raise its
    // target: with 3 healing items packed, the row for 2 does nothing and the row for 4 takes one
    // more.
    int32_t Count;
    bool IsEssential = false;  // the gold reserve may go for it
};
constexpr Wish kWishes[] = {{Use::Food, 1, true}, {Use::Heal, 2, true}, {Use::Leave, 1, true}, {Use::Mend, 1, true},
                            {Use::Grow, 9},       {Use::Polish, 3},     {Use::Food, 2},        {Use::Heal, 4},
                            {Use::Revive, 1},     {Use::Sharpen, 3},    {Use::Polish, 6},      {Use::Food, 3},
                            {Use::Aim, 3},        {Use::Bless, 3},      {Use::Room, 1},        {Use::Flee, 1},
                            {Use::Sharpen, 6},    {Use::Heal, 6}};

int32_t ScoreAtHome(const Item& item) {
    return GearScore(*item.ItemMaster(), item);
}

class Packer {
public:
    Packer(GameModel& game, const Person& person) : _game(game), _person(person) {}

    void Pack() {
        using enum ItemCategoryType;
        // Owned copies both lists before the reset replaces them, so what was in the baggage is
        // kept and the baggage starts empty.
        _items.ResetItems(Owned(), {}, {});
        std::vector<ItemCategoryType> missing;
        for (const auto type : {Shield, Weapon, Accessory, Arrow})
            if (!Wear(type) && type != Arrow) missing.push_back(type);
        // The best shield has already left the storehouse by now, so this finds the second best.
        const auto spareShield = BestStored(Shield);  // in case the worn one is spoilt or lost
        const auto isSpare = [&](const Item& item) { return spareShield && spareShield->Id == item.Id; };
        Sell([&](const Item& item) {
            return (UseOf(*item.ItemMaster()).Worth == 0 && !isSpare(item)) || IsEmptyWand(item);
        });
        for (const auto type : missing)
            if (Buy([&](const ItemMaster& item) { return item.Type == type; }))
                _items.Equip(std::ranges::max(_items.BaggageItems().Items(), {}, &Item::Id));
        _items.AddBread(_person.CharacterId);
        for (const auto& wish : kWishes)
            while (CountPacked(wish.Use) < std::min(wish.Count, Needed(wish.Use)) && HasRoom())
                if (!TakeAlong(wish.Use) && !Buy(wish)) break;
        // The storehouse keeps a reserve for the next try.
        Sell([&, kept = 0](const Item& item) mutable {
            const auto isListed = std::ranges::count(kWishes, UseOf(*item.ItemMaster()).Use, &Wish::Use) > 0;
            // The counter rises only for items that pass the first test, the spare shield
            // included. With a capacity of 100 the first 50 of them stay and the rest are sold.
            return (!isListed && !isSpare(item)) || ++kept > _items.StorehouseCapacity() / 2;
        });
    }

private:
    static bool IsEmptyWand(const Item& item) {
        return item.ItemMaster()->Type == ItemCategoryType::Wand && item.Value < 1;
    }
    std::vector<Item> Owned() const {
        auto all = _items.StorehouseItems().Items();
        for (const auto& item : _items.BaggageItems().Items()) all.push_back(item);
        return all;
    }
    bool HasRoom() const {
        // With a capacity of 20, packing goes on until 16 places are taken.
        return int32_t(_items.BaggageItems().Count()) + kFreePlaces <
               _game.CharacterModel->GetBaggageCapacity(_person.CharacterId);
    }
    int32_t CountPacked(Use use) const {
        return int32_t(std::ranges::count(_items.BaggageItems().Items(), use,
                                          [](const Item& item) { return UseOf(*item.ItemMaster()).Use; }));
    }
    // Recipes for gear are of use only as far as the gear can take them.
    int32_t Needed(Use use) const {
        const auto weapon = _items.EquippedWeapon(), shield = _items.EquippedShield();
        const auto room = [](const std::optional<Item>& gear) {
            // Gear at 3 with a limit of 10 leaves room for 7 recipes. Without gear there is none,
            // so no recipe is packed.
            return gear ? gear->ItemMaster()->StrengthUpgradeUpperLimit - gear->Value : 0;
        };
        if (use == Use::Leave && !_person.UsesTakeaway) return 0;
        // True counts as 1 here, so one mending item is wanted as soon as the weapon or the shield
        // is at -2 or lower.
        if (use == Use::Mend) return (weapon && weapon->Value < -1) || (shield && shield->Value < -1);
        return use == Use::Sharpen ? room(weapon) : use == Use::Polish ? room(shield) : INT32_MAX;
    }

    std::optional<Item> BestStored(ItemCategoryType type) const {
        auto gear = _items.StorehouseItems().Items();
        std::erase_if(gear, [&](const Item& item) { return item.ItemMaster()->Type != type; });
        // The maximum of an empty list is undefined, so that case is answered first.
        return gear.empty() ? std::nullopt : std::optional(std::ranges::max(gear, {}, ScoreAtHome));
    }
    bool Wear(ItemCategoryType type) {
        const auto best = BestStored(type);
        if (best && _items.MoveToBaggage(_person.CharacterId, {best->Id})) _items.Equip(*best);
        // Tells whether the storehouse had one at all, which is what the list of missing gear
        // needs.
        return best.has_value();
    }
    bool TakeAlong(Use use) {
        auto stored = _items.StorehouseItems().Items();
        std::erase_if(stored, [&](const Item& item) { return UseOf(*item.ItemMaster()).Use != use; });
        const auto worth = [](const Item& item) {
            // The selling price decides only between items of equal worth.
            return std::pair(UseOf(*item.ItemMaster()).Worth, item.ItemMaster()->BaseSellingPrice);
        };
        return !stored.empty() && _items.MoveToBaggage(_person.CharacterId, {std::ranges::max(stored, {}, worth).Id});
    }
    void Sell(const std::function<bool(const Item&)>& isSold) {
        // The ids are gathered first, because selling changes the list that is being walked
        // through.
        std::vector<int32_t> ids;
        for (const auto& item : _items.StorehouseItems().Items())
            if (isSold(item)) ids.push_back(item.Id);
        _items.SellItem(ids);
    }
    bool Buy(const Wish& wish) {
        const auto isWanted = [&](const ItemMaster& item) { return UseOf(item).Use == wish.Use; };
        // A wish that is not essential must leave the reserve untouched: a price of 300 then needs
        // 1300 gold.
        return Buy(isWanted, wish.IsEssential ? 0 : kGoldReserve);
    }
    // The shop's better goods stand later in its list.
    bool Buy(const std::function<bool(const ItemMaster&)>& isWanted, int32_t reserve = 0) {
        const auto rows = _game.ShopModel->SellingItems();
        // Goes from the end of the list and stops at the first purchase that succeeds, so one call
        // buys one item at most. If a purchase fails, the next suitable row is tried.
        return std::any_of(rows.rbegin(), rows.rend(), [&](const ShopMaster* row) {
            return isWanted(*row->Item.ItemMaster()) && row->GetPrice()->Value() + reserve <= _items.Gold().Item() &&
                   _game.ShopModel->BuyItem(*row);
        });
    }

    GameModel& _game;
    // Initialised from the member above, so it has to stay below it.
    ItemModel& _items = *_game.ItemModel;
    const Person _person;
};

}  // namespace

void PrepareBaggage(GameModel& game, const Person& person) {
    Packer(game, person).Pack();
}

}  // namespace pelmora::balance
