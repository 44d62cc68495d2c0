#include "floors.h"

#include <charconv>

#include "base/serializer.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/mapgen/floor_builder.h"
#include "engine/assets.h"
#include "masterdata/help.h"

namespace pelmora::drive {

namespace {

class Page {
public:
    void Grid(const Floor& floor) {
        for (int row = 0; row < floor.Rows(); row++, _text += '\n')
            for (int col = 0; col < floor.Cols(); col++) _text += floor.GetCell({row, col});
        Line("stairs", floor.StairsLoc());
    }
    void House(const Floor& floor) {
        for (const Room& room : floor.Rooms())
            if (room.IsEnemyHouse) Line("house", room.Id);
    }
    void Items(const std::vector<FieldItemRef>& items) {
        for (const auto& thing : items) {
            const auto& item = *thing->Item;
            Add("item", item.MasterId(), thing->Loc, item.Value());
            if (item.IsCursed) Add(" cursed");
            if (const auto& bonus = item.BonusAbility; bonus && bonus->Ability)
                Add(" bonus", int32_t(bonus->Ability->Id), bonus->Ability->Value, bonus->CorrectedRank);
            if (item.IsMimic()) Add(" mimic", *item.MimicEnemyId);
            _text += '\n';
        }
    }
    void State(const XorshiftRandom& random) {
        constexpr const char* kDigits = "0123456789abcdef";
        _text += "state ";
        for (const uint8_t byte : random.SaveState()) _text += kDigits[byte >> 4], _text += kDigits[byte & 15];
        _text += '\n';
    }
    template <class... Parts>
    void Line(const Parts&... parts) {
        Add(parts...);
        _text += '\n';
    }
    std::string Take() { return std::move(_text); }

private:
    template <class... Parts>
    void Add(const char* word, const Parts&... parts) {
        _text += word;
        (Put(parts), ...);
    }
    void Put(int32_t number) { _text += ' ' + std::to_string(number); }
    void Put(Loc loc) {
        Put(loc.Row);
        Put(loc.Col);
    }
    std::string _text;
};

}  // namespace

Floors::Floors(engine::Assets& assets)
    : _masters(MasterRepository::Load(MessagePackSerializerFactory(),
                                      [&](const std::string& name) { return assets.Bytes("Binary/" + name); })),
      _getter(*_masters) {}

std::string Floors::Build(int32_t dungeonId, int32_t number, int32_t floorSeed, const XorshiftRandom& random) const {
    const auto* master = _masters->GetDungeon(dungeonId);
    if (!master) throw std::runtime_error("there is no dungeon " + std::to_string(dungeonId));
    Dungeon dungeon(*master, _masters->Characters()[0], floorSeed, random);
    dungeon.FloorNumber = number;
    DungeonItemFactory items;
    const auto built = FloorBuilder(dungeon, _getter, items).Build();

    Page page;
    page.Grid(*built.Floor);
    page.Line("player", built.PlayerLoc);
    page.House(*built.Floor);
    for (const auto& enemy : built.Enemies) page.Line("enemy", enemy.Master->Id, enemy.Loc);
    page.Items(built.FieldItems);
    for (const auto& trap : built.FieldTraps) page.Line("trap", trap.Master->Id, trap.Loc);
    for (const auto& tips : built.FieldTips) page.Line("tips", tips.Master->Id, tips.Loc);
    page.State(dungeon.Random);
    return page.Take();
}

std::string Floors::Describe(const MainSystem& run) {
    Page page;
    page.Grid(run.Floor());
    page.Line("player", run.Player().Loc());
    page.House(run.Floor());
    for (const auto* enemy : run.GetEnemies()) page.Line("enemy", enemy->Id(), enemy->Loc());
    page.Items(run.FieldItems);
    for (const auto& trap : run.FieldTraps) page.Line("trap", trap->Master.Id, trap->Loc);
    for (const auto& tips : run.FieldTips) page.Line("tips", tips->Master->Id, tips->Loc);
    page.State(run.Dungeon().Random);
    return page.Take();
}

XorshiftRandom ReadGenerator(const std::string& text) {
    const auto read = [](const char* begin, const char* end, int base, auto& value) {
        const auto [at, error] = std::from_chars(begin, end, value, base);
        return error == std::errc() && at == end;
    };
    if (text.size() == 2 * XorshiftRandom::StateLength) {
        std::vector<uint8_t> state(XorshiftRandom::StateLength);
        for (std::size_t i = 0; i < state.size(); i++)
            if (!read(&text[2 * i], &text[2 * i] + 2, 16, state[i]))
                throw std::runtime_error("\"" + text + "\" is no state");
        auto random = XorshiftRandom::FromSeed(0);
        random.LoadState(state);
        return random;
    }
    uint64_t seed = 0;
    if (!read(text.data(), text.data() + text.size(), 10, seed))
        throw std::runtime_error("\"" + text + "\" is no state and no seed");
    return XorshiftRandom::FromLongSeed(seed);
}

}  // namespace pelmora::drive
