#include "debug/test_floors.h"

#include "dungeon/actors/acts/act_player.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/mapgen/built_in_floors.h"
#include "dungeon/view/white_mask.h"
#include "masterdata/enemy.h"
#include "masterdata/gallery.h"
#include "masterdata/item.h"
#include "masterdata/master_repository.h"
#include "masterdata/npc_picture.h"
#include "masterdata/status_type.h"
#include "masterdata/trap.h"
#include "savedata/player_act_type.h"

namespace pelmora {

using Data = DebugFloorCreator::Data;
using Things = std::vector<Data::Thing>;

namespace {

std::string Open(int rows, int cols) {
    std::string map;
    for (int row = 0; row < rows; row++) map += (row ? "\n" : "") + std::string(std::size_t(cols), '.');
    return map;
}

const char* const kPillars = R"(**........**
*..........*
............
............
..**....**..
..**....**..
............
............
*..........*
**........**)";
const char* const kHall = R"(**.................**
*...................*
.....................
.....................
.....................
.....................
.....................
.....................
.....................
.....................
.....................
*...................*
**.................**)";

const Things kThrowables = {{300, {7, 5}}, {501, {7, 4}}, {503, {7, 3}}, {503, {7, 6}}, {509, {8, 6}}, {700, {8, 5}},
                            {703, {8, 4}}, {704, {8, 7}}, {607, {6, 5}}, {607, {6, 6}}, {607, {6, 7}}};
const Things kThreePotions = {{503, {4, 7}}, {503, {5, 8}}, {503, {5, 4}}};

// A bit of everything beside water.
Data CreateMixedFloor() {
    Data data{
        .Map = R"(................................
..........................~~~~~.
.....................~~...~...~.
.....................~~...~...~.
..........................~~~~~.
................................
...............................~
..................~.~~.........~
.................~.~~~.....~~~~~)",
        .MapChip = DungeonMapChipType::SatanCastle,
        .Stairs = {5, 0},
        .Player = {3, 2},
        .Items =
            {{507, {0, 2}}, {700, {3, 3}}, {701, {3, 4}}, {702, {3, 5}}, {601, {4, 5}}, {601, {5, 5}}, {601, {6, 5}}},
        .Sleep = StatusType::LightSleep};
    int col = 12;
    for (const int32_t id : {100, 101, 200, 201, 300, 301, 400, 401}) data.Items.push_back({id, {1, col++}});
    col = 12;
    for (const int32_t id : {500, 501, 600, 601, 700, 701, 800, 800, 900}) data.Items.push_back({id, {2, col++}});
    data.Items.insert(data.Items.end(), {{900, {1, 20}}, {904, {3, 20}}, {905, {4, 20}}, {514, {1, 21}}});
    for (int32_t i = 0; i < 12; i++) data.Traps.push_back({100 + i, {0, 12 + i}});
    for (int32_t i = 0; i < 18; i++)
        for (const int twin : {0, 1}) data.Sleepers.push_back({1 + i, {i / 4 * 2, i % 4 * 3 + twin}});
    data.Sleepers.push_back({19, {7, 5}});
    return data;
}

// Everything that there is, in the order of the ids.
Data CreateCatalogue(const MasterRepository& masters) {
    Data data{.Player = {17, 18}, .AreTrapsDiscovered = true};
    const auto sorted = [](const auto& table, auto isShown) {
        std::vector<int32_t> ids;
        for (const auto& row : table)
            if (isShown(row)) ids.push_back(row.Id);
        std::ranges::sort(ids);
        return ids;
    };

    const auto items = sorted(masters.Items(), [](const ItemMaster& item) {
        using enum ItemCategoryType;
        return item.Type != Crystal && item.Type != ExpeditionTicket && item.Type != Headgear;
    });
    int row = 5;
    for (auto first = items.begin(); first != items.end();) {
        const int32_t hundred = *first / 100;
        const auto last = std::find_if(first, items.end(), [&](int32_t id) { return id / 100 != hundred; });
        for (int line = hundred >= 5 && hundred <= 7 ? 3 : 1; line > 0; line--, row++)
            for (int i = 0; i < int(last - first); i++) data.Items.push_back({first[i], {row, 24 + i}});
        first = last;
    }

    const auto traps = sorted(masters.Traps(), [](const TrapMaster& trap) { return trap.Id < 150; });
    for (int i = 0; i < int(traps.size()); i++)
        for (int copy = 0; copy < 3; copy++)
            data.Traps.push_back({traps[std::size_t(i)], {17 + i / 4 * 2, i % 4 * 4 + copy}});

    const auto enemies = sorted(masters.Enemies(), [&](const EnemyMaster& enemy) {
        return !enemy.IsBoss && !enemy.IsQuad && std::ranges::any_of(masters.Galleries(), [&](const auto& entry) {
            const auto* shown = dynamic_cast<const GalleryMasterEnemy*>(entry.get());
            return shown && shown->EnemyMasterId() == enemy.Id;
        });
    });
    for (int i = 0; i < int(enemies.size()); i++)
        for (const int twin : {0, 1})
            data.Sleepers.push_back({enemies[std::size_t(i)], {1 + i / 8 * 2, i % 8 * 3 + twin}});

    int rows = 27, cols = 45;  // at least; the stage grows with the tables
    for (const auto* things : {&data.Items, &data.Traps, &data.Sleepers})
        for (const auto& thing : *things) {
            rows = std::max(rows, thing.Loc.Row + 1);
            cols = std::max(cols, thing.Loc.Col + 1);
        }
    data.Map = Open(rows, cols);
    return data;
}

// ── somebody to talk to

constexpr int32_t kNpcFloor = -3;

// A test floor's witch calls a devil.
class DebugActPlayerSummon final : public ActPlayerBase {
public:
    DebugActPlayerSummon(pelmora::Player& player, Enemy& enemy) : ActPlayerBase(player), _enemy(enemy) {}
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return {PlayerActType::None, Dir::N}; }  // a turn has passed

private:
    Enemy& _enemy;
};

Routine DebugActPlayerSummon::Run(MainSystem& sys) {
    constexpr int32_t kDevil = 18;
    constexpr float kNight = 0.63f, kCell = Config::ActualMapChipSize;
    const Vec2 home = DungeonEvent::GetCameraPlace(sys);
    co_await DungeonEvent::FocusCamera((_enemy.Loc() + Loc{1, 0}).ToPosition(), 0.8f, sys);
    co_await Seconds(0.5f);
    co_await _enemy.ActionSummon();
    co_await Seconds(1);
    BlackMask night(Vec3(home), sys);
    co_await night.Fade(0, kNight, 0.8f, EaseType::InQuad);
    co_await Seconds(3);

    CharacterSprite devil(CharacterType::Enemy, kDevil, *sys.Global.KinetraView);
    devil.UpdatePosition((_enemy.Loc() + Loc{-2, 0}).ToPosition() + Vec3{-0.5f * kCell, 0.8f * kCell, 0});
    co_await devil.DevilAppear();
    co_await Seconds(0.3f);
    _enemy.PlayWalk();
    co_await night.Fade(kNight, 0, 0.8f, EaseType::InQuad);
    co_await Seconds(0.9f);
    co_await DungeonEvent::FocusCamera(home, 0.7f, sys);
    co_await Seconds(0.5f);
}

class Witch final : public Npc {
public:
    using Npc::Npc;
    std::unique_ptr<Act> Answer(pelmora::Player& player) override {
        return std::make_unique<DebugActPlayerSummon>(player, *this);
    }
};

template <class T>
auto CreateNpc(int32_t imageId, std::string name, Loc loc, const EnemyMaster& strength) {
    return PlacedEnemy{{&strength, loc}, {}, [=, &strength](MainSystem& sys) {
                           return std::make_unique<T>(sys, imageId, name, loc, strength);
                       }};
}

Data CreateTestFloorData(int32_t floorNumber, const MasterRepository& masters) {
    using enum DungeonMapChipType;
    switch (floorNumber) {
        case -1:
            return {.Map = kPillars,
                    .MapChip = SatanCastle,
                    .Stairs = {0, 5},
                    .Player = {5, 5},
                    .Items = kThrowables,
                    .Enemies = {{19, {1, 5}}, {2, {3, 4}}, {17, {3, 7}}}};
        case -2:
            return {.Map = kHall,
                    .MapChip = SatanCastle,
                    .Stairs = {0, 5},
                    .Player = {6, 5},
                    .Items = {{501, {7, 5}}, {501, {7, 4}}, {501, {7, 3}}, {503, {7, 6}}, {700, {8, 5}}, {701, {8, 4}}},
                    .Enemies = {{20, {1, 5}}}};
        case kNpcFloor:
            return {.Map = kHall,
                    .Stairs = {0, 5},
                    .Player = {6, 5},
                    .Sleepers = {{1, {2, 3}}, {2, {4, 3}}, {10, {2, 8}}, {14, {4, 8}}, {8, {6, 3}}, {18, {6, 8}}}};
        case -4:
            return {.Map = Open(13, 21),
                    .Stairs = {0, 5},
                    .Player = {6, 5},
                    .Items = kThreePotions,
                    .Traps = {{104, {4, 5}}, {104, {5, 5}}},
                    .Sleepers = {{16, {4, 6}}, {16, {5, 7}}, {16, {3, 5}}, {1, {3, 6}}, {8, {6, 7}}},
                    .Enemies = {{2, {9, 4}}}};
        case -5: {
            Data crowd{.Map = Open(13, 21),
                       .Stairs = {0, 5},
                       .Player = {6, 14},
                       .Items = kThreePotions,
                       .Traps = {{105, {6, 17}}}};
            for (int i = 0; i < 16; i++) crowd.Sleepers.push_back({1, {i / 10, i % 10}});
            return crowd;
        }
        case -8:
            return {.Map = kPillars,
                    .MapChip = SatanCastle,
                    .Stairs = {0, 5},
                    .Player = {3, 5},
                    .Items = kThrowables,
                    .Enemies = {{27, {1, 5}}, {2, {3, 4}}}};
        case -9:
            return {.Map = kPillars, .MapChip = Ice, .Stairs = {0, 5}, .Player = {4, 5}, .Enemies = {{61, {1, 5}}}};
        case -10:
            return CreateCatalogue(masters);
        case -11:
            return {.Map = R"(..........         ...........
..........         ...........
..........         ...~~~~~...
..........         ......~~...
..........+++++++++......~~...
..........         ......~~...
..........         ...........
..........         ...........
    +                    +
    +                    +
    +                    +
    +                 ++++
    +                 +
    +                 +
..........         ...........
..........         ...........
..........         ...........
..........         ...........
..........+++++++++...........
..........         ...........
..........         ...........
..........         ...........)",
                    .MapChip = SatanCastle,
                    .Player = {3, 3},
                    .Items = {{400, {4, 3}}, {400, {3, 27}}},
                    .Sleepers = {{76, {1, 5}}, {76, {3, 24}}}};
        case -12:
            return {
                .Map = Open(8, 10), .MapChip = SatanCastle, .Player = {6, 4}, .Sleepers = {{78, {3, 3}}, {80, {3, 6}}}};
        case -13:
            return {.Map = Open(8, 10), .MapChip = SatanCastle, .Player = {6, 4}, .Sleepers = {{82, {3, 3}}}};
        default:
            return CreateMixedFloor();
    }
}

}  // namespace

FloorBuildResult CreateTestFloor(int32_t floorNumber, Player* player, const MasterGetter& masters,
                                 DungeonItemFactory& items, RandomBase& random) {
    const Data data = CreateTestFloorData(floorNumber, masters.Masters);
    auto result = DebugFloorCreator::CreateFloor(data, player, masters, items, random);
    if (floorNumber != kNpcFloor) return result;
    const Loc corner = result.PlayerLoc - data.Player;
    const auto& strength = masters.Masters.Enemies()[0];
    const PlacedEnemy npcs[] = {CreateNpc<Npc>(NpcImageId::Fairy, "妖精(赤)", corner + Loc{3, 5}, strength),
                                CreateNpc<Npc>(NpcImageId::BlueFairy, "妖精(青)", corner + Loc{3, 6}, strength),
                                CreateNpc<Npc>(NpcImageId::FairyQueen, "妖精の女王", corner + Loc{3, 7}, strength),
                                CreateNpc<Witch>(NpcImageId::Witch, "魔女", corner + Loc{3, 4}, strength)};
    result.Enemies.insert(result.Enemies.begin(), std::begin(npcs), std::end(npcs));
    return result;
}

}  // namespace pelmora
