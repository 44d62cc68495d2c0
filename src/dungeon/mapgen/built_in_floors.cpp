#include "dungeon/mapgen/built_in_floors.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/mapgen/map_builder.h"

namespace pelmora {

namespace {

constexpr int kBuiltInMarginRow = 7, kBuiltInMarginCol = 5;

Grid<char> CreateMap(std::string_view text) {
    const auto lines = SplitLines(text);
    const auto width = std::ranges::max(lines, {}, &std::string::size).size();
    Grid<char> map(int(lines.size()) + 2 * kBuiltInMarginRow, int(width) + 2 * kBuiltInMarginCol, '#');
    for (int row = 0; row < int(lines.size()); row++)
        for (int col = 0; col < int(lines[std::size_t(row)].size()); col++)
            if (const char c = lines[std::size_t(row)][std::size_t(col)]; c != ' ')
                map(row + kBuiltInMarginRow, col + kBuiltInMarginCol) = c;
    return map;
}

DebugFloorCreator::Data CreateData(int32_t floorNumber, const MasterGetter& masters, DungeonMapChipType mapChip) {
    switch (floorNumber) {
        case DebugFloorCreator::Opening:
            return {.Map = R"(..................
..................
..................
..................
..................
..................
..................
..................
..................
..................
..................
..................
..................
..................
..................)",
                    .Player = {10, 9}};
        case DebugFloorCreator::Expedition:
            return {.Map = R"(.~~~.......
.~~........
........~~~
........~..
.......~~..
...........
    ~+
     +
     +~~~~~~
     +~~~~~~
     +    ~~
     +
   .....
   ~..~~~~~~
   ~~.~.
      ~
      ~
      ~~~~~~)",
                    .MapChip = mapChip,
                    .Stairs = {0, 5},
                    .Player = {13, 5}};
        case DebugFloorCreator::Ending: {
            DebugFloorCreator::Data ending{.Map = R"(*
*
  ..............................
  ..............................
  ..............................
  ..............................
  ..............................
  ..............................
  ..............................
  ..............................
  ..............................
  ..............................
  ..............................)",
                                           .Player = {6, 9}};
            for (int32_t id = 1; id <= 14; id++) ending.Enemies.push_back({id, {id <= 7 ? 5 : 4, 6 + (id - 1) % 7}});
            return ending;
        }
        default:
            return DebugFloorCreator::CreateTestFloorData(floorNumber, masters.Masters);
    }
}

}  // namespace

FloorBuildResult DebugFloorCreator::CreateFloor(int32_t floorNumber, Player* player, const MasterGetter& masters,
                                                DungeonItemFactory& items, RandomBase& random,
                                                DungeonMapChipType mapChip) {
    constexpr Loc offset{kBuiltInMarginRow, kBuiltInMarginCol};
    const Data data = CreateData(floorNumber, masters, mapChip);
    if (player) player->UpdateHp(player->MaxHp());

    FloorBuildResult result;
    result.Floor =
        std::make_unique<Floor>(MapBuilder::BuildFixedFromDebugFloor(CreateMap(data.Map), data.Stairs + offset, random),
                                int32_t(data.MapChip), FloorType::Bottom);
    result.PlayerLoc = data.Player + offset;
    result.AreTrapsDiscovered = data.AreTrapsDiscovered;
    for (const auto& [id, loc] : data.Items)
        if (const auto* master = masters.FindItemMaster(id)) {
            const auto item = items.Create(*master, {}, random);
            item->IdentifyDirectly();
            result.FieldItems.push_back(std::make_shared<FieldItemContentModel>(item, loc + offset));
        }
    for (const auto& [id, loc] : data.Traps)
        if (const auto* trap = masters.Masters.GetTrap(id)) result.FieldTraps.push_back({trap, loc + offset});
    for (const auto& [imageId, loc] : data.Npcs)
        result.Enemies.push_back({{&masters.Masters.Enemies()[0], loc + offset}, {}, imageId});
    for (const auto* group : {&data.Sleepers, &data.Enemies})
        for (const auto& [id, loc] : *group)
            if (const auto* enemy = masters.FindEnemyMaster(id)) {
                const bool isAsleep = group == &data.Sleepers && !(enemy->IsBoss && data.Sleep == StatusType::Sleep);
                result.Enemies.push_back({{enemy, loc + offset}, isAsleep ? std::optional(data.Sleep) : std::nullopt});
            }
    return result;
}

std::unique_ptr<Enemy> DebugFloorCreator::CreateNpc(MainSystem& sys, const PlacedEnemy& who) {
    constexpr std::string_view kNames[] = {"妖精(赤)", "妖精(青)", "妖精の女王", "魔女"};
    constexpr int32_t kWitch = 3;
    auto npc = std::make_unique<Npc>(sys, *who.NpcImageId, std::string(kNames[std::size_t(*who.NpcImageId)]), who.Loc,
                                     *who.Master);
    npc->IsSummoner = who.NpcImageId == kWitch;
    return npc;
}

}  // namespace pelmora
