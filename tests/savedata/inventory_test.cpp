#include "savedata/inventory.h"

#include <gtest/gtest.h>

#include "base/compact_dictionary.h"
#include "base/date_time.h"

namespace pelmora {
namespace {

struct Thing {
    int32_t Id = 0;
    char Mark = ' ';
    bool operator==(const Thing&) const = default;
};

template <class T>
std::string Told(const InventoryItemChangedArg<T>& change, auto text) {
    std::string told(1, "+-=*"[int(change.Action)]);
    if (change.Action != InventoryItemChangedAction::Reset) told += text(change.Item);
    for (const auto& [name, list] :
         {std::pair(" all:", &change.AllItems), {" new:", &change.NewItems}, {" old:", &change.OldItems}})
        if (!list->empty()) {
            told += name;
            for (const T& item : *list) told += text(item);
        }
    return told + ";";
}

TEST(ItemHolder, TellsWhatItsRulesLetThrough) {
    std::string told;
    ItemHolder<int32_t> gold;
    ItemHolder<std::optional<int32_t>> hero;
    const auto a =
        gold.Changed().Subscribe([&](const auto& c) { told += Told(c, [](int i) { return std::to_string(i); }); });
    const auto b = hero.Changed().Subscribe(
        [&](const auto& c) { told += Told(c, [](auto i) { return i ? std::to_string(*i) : std::string("none"); }); });
    gold.Add(5);
    gold.Add(7);  // only while empty
    gold.Update(5);
    gold.Remove(0);
    gold.Remove(0);
    gold.Reset({9});
    EXPECT_EQ(told, "+5;=5 old:5;-5;=9;");
    told.clear();
    hero.Reset({});
    hero.Reset({3});
    hero.Reset({std::nullopt});
    EXPECT_EQ(told, "+3;-3;");

    ItemHolder<DateTime> opened(DateTime::Earliest);  // a date that files bring back as never
    opened.Add(DateTime::Latest);
    EXPECT_EQ(opened.Item(), DateTime::Latest);
}

TEST(ItemHolder, DeferredChangesAreInPlaceBeforeTheyAreTold) {
    int told = 0;
    ItemHolder<int32_t> gold;
    const auto s = gold.Changed().Subscribe([&](const auto&) { ++told; });
    const auto tell = gold.Update(5, true);
    EXPECT_EQ(gold.Item(), 5);
    EXPECT_EQ(told, 0);
    tell();
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(gold.Add(6, true));
}

TEST(DictionaryInventory, KeepsItsOrderAndTellsWhatChanged) {
    std::string told, updated;
    DictionaryInventory<Thing> bag;
    const auto mark = [](const Thing& t) { return std::string(1, t.Mark); };
    const auto content = [&] {
        std::string all;
        for (const auto& t : bag.Items()) all += t.Mark;
        return all;
    };
    for (const Thing t : {Thing{1, 'a'}, {2, 'b'}, {3, 'c'}}) bag.Add(t);
    const auto a = bag.Changed().Subscribe([&](const auto& c) { told += Told(c, mark); });
    const auto b = ItemUpdated<Thing>(bag, [&](const Thing& t) { updated += t.Mark; });
    bag.Remove({2, 'B'});
    bag.Add({4, 'd'});
    EXPECT_EQ(content(), "adc");  // the freed slot first
    bag.Add({4, 'x'});
    bag.Remove({9, 'x'});
    bag.Update({3, 'C'});
    bag.Update({5, 'e'});
    EXPECT_EQ(told, "-B;+d;=C old:c;+e;");
    EXPECT_EQ(updated, "dCe");
    told.clear();
    bag.Reset({{1, 'A'}, {6, 'f'}, {1, 'Z'}});
    EXPECT_EQ(content(), "Zf");
    EXPECT_EQ(told, "* all:AfZ new:fZ old:dCe;");
    bag.Reset(bag.Items());
    EXPECT_EQ(content(), "Zf");
    bag.Reset({});
    EXPECT_EQ(bag.Count(), 0u);
    EXPECT_EQ(bag.GetItem(1), Thing{});
}

TEST(CompactDictionary, FindsWhatWasAddedFirst) {
    CompactDictionary<int, char> table(5);
    EXPECT_TRUE((CompactDictionary<int, char>().IsNull()));
    for (const auto& [key, value] : {std::pair(0, 'a'), {16, 'b'}, {-1, 'c'}, {16, 'd'}, {32, 'e'}})
        table.Add(key, value);
    for (const auto& [key, value] : {std::pair(0, 'a'), {16, 'b'}, {-1, 'c'}, {32, 'e'}})
        EXPECT_EQ(*table.TryGet(key), value);
    EXPECT_FALSE(table.TryGet(48));
    std::string all;
    table.ForEach([&](int, char value) { all += value; });
    std::sort(all.begin(), all.end());
    EXPECT_EQ(all, "abcde");
}

TEST(ChangeRecords, HaveATextForm) {
    DictionaryInventory<Thing> things;
    std::string log;
    const auto changes = things.Changed().Subscribe([&](const auto& change) { log += ToString(change) + "|"; });
    things.Reset({});
    things.Add({1});
    things.Update({1});
    things.Reset({{2}, {3}});
    things.Remove({2});
    EXPECT_EQ(log, "Reset |Add item:1|Update item:1|Reset oldItems:1,newItems:2,3,|Remove item:2|");
    using Optional = InventoryItemChangedArg<std::optional<int32_t>>;
    EXPECT_EQ(ToString(Optional::Remove({})), "Remove id:");
    EXPECT_EQ(ToString(Optional::Update({})), "Update item:");
    EXPECT_EQ(ToString(InventoryItemChangedArg<bool>::Add(true)), "Add item:True");
}

}  // namespace
}  // namespace pelmora
