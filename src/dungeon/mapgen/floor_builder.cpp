#include "dungeon/mapgen/floor_builder.h"

#include "dungeon/core/chance.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/mapgen/built_in_floors.h"
#include "dungeon/mapgen/fixed_floor_reader.h"
#include "dungeon/mapgen/map_builder.h"
#include "dungeon/mapgen/random_map_generator.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"

namespace pelmora {

namespace {

constexpr int kMarginRow = 5, kMarginCol = 4;

// Draws from the rows of a lottery by their weights; a kind may come more than once.
template <class Row>
std::vector<int32_t> PickUp(const std::vector<const Row*>& rows, int32_t Row::* id, int32_t count, RandomBase& random) {
    std::vector<int32_t> weights, ids;
    for (const Row* row : rows) weights.push_back(row->Probability);
    if (rows.empty()) return ids;
    for (const int32_t index : Utils::SampleWithProbability(count, weights, random))
        ids.push_back(rows[std::size_t(index)]->*id);
    return ids;
}

}  // namespace

FloorBuilder::FloorBuilder(Dungeon& dungeon, const MasterGetter& masters, DungeonItemFactory& items)
    : _dungeon(dungeon),
      _masters(masters),
      _items(items),
      _setting(masters.GetFloorSettingMasterOrDefault(dungeon.FloorId())),
      _random(dungeon.Random) {}

FloorBuildResult FloorBuilder::Build(Player* player) {
    if (_dungeon.FloorNumber <= DebugFloorCreator::Expedition)
        return DebugFloorCreator::CreateFloor(_dungeon.FloorNumber, player, _masters, _items, _random);
    if (_dungeon.FloorNumber < 1 && _dungeon.CreateTestFloor)
        return _dungeon.CreateTestFloor(_dungeon.FloorNumber, player, _masters, _items, _random);
    if (_setting.FixedFloorId)
        BuildFixed(*_setting.FixedFloorMaster());
    else
        BuildRandom();
    return std::move(_result);
}
std::unique_ptr<Floor> FloorBuilder::Restore(const std::vector<int32_t>& minimap) const {
    return CreateFloor(
        _setting.FixedFloorId ? CreateFixedMap(FixedFloorReader(*_setting.FixedFloorMaster())) : CreateRandomMap(),
        minimap);
}

std::unique_ptr<Floor> FloorBuilder::CreateFloor(MapData map, const std::vector<int32_t>& minimap) const {
    return std::make_unique<Floor>(std::move(map), int32_t(_setting.MapChipId), _dungeon.GetFloorType(), minimap);
}
MapData FloorBuilder::CreateRandomMap() const {
    // May wrap around.
    const uint32_t seed = uint32_t(_dungeon.FloorGenerationRandomSeed) + uint32_t(_dungeon.FloorNumber);
    SeededRandom layout{int32_t(seed)};
    const int32_t rooms =
        std::max(1, Utils::RandomRange(_setting.FloorRoomMinCount, _setting.FloorRoomMaxCount, layout));
    const auto grid = RandomMapGenerator::GenerateRandomMap(
        {_setting.FloorRowSize, _setting.FloorColSize, rooms, _setting.DiggingRate}, layout);
    auto water = XorshiftRandom::FromSeed(seed);
    return MapBuilder::Build(WithMargin(TrimMargin(grid).first, kMarginRow, kMarginCol), {}, _setting.WaterRate, water);
}
MapData FloorBuilder::CreateFixedMap(const FixedFloorReader& reader) const {
    auto random = XorshiftRandom::FromSeed(uint32_t(_dungeon.FloorGenerationRandomSeed));
    return MapBuilder::BuildFixed(reader.MapData.Map, reader.MapData.StairsLoc, random);
}

void FloorBuilder::BuildRandom() {
    _result.Floor = CreateFloor(CreateRandomMap());
    _result.PlayerLoc = RandomPlayerPlaceLoc();
    auto candidates = PlaceEnemyHouseIfNeeded(_result.Floor->CollectRoomCellLocs());
    const auto counts = DrawCounts();
    Shuffle(candidates, _random);
    Place(counts, false, candidates, candidates);
}

void FloorBuilder::BuildFixed(const FixedFloorMaster& master) {
    const FixedFloorReader reader(master);
    _result.Floor = CreateFloor(CreateFixedMap(reader));
    _result.PlayerLoc = reader.MapData.PlayerLoc ? *reader.MapData.PlayerLoc : RandomPlayerPlaceLoc();

    // A layer that was drawn, even an empty one, leaves nothing of its kind to chance; the draws are made all the same.
    auto counts = DrawCounts();
    auto enemyCandidates = _result.Floor->CollectRoomCellLocs(), objectCandidates = enemyCandidates;
    if (reader.Enemies) counts.Enemies = 0;
    if (reader.Items) counts.Items = 0;
    if (reader.Traps) counts.Traps = 0;
    for (const auto& [id, loc] : reader.Enemies.value_or(FixedFloorReader::Things()))
        if (const auto* enemy = _masters.FindEnemyMaster(id)) _result.Enemies.push_back({{enemy, loc}});
    for (const auto& [id, loc] : reader.Items.value_or(FixedFloorReader::Things()))
        AddItem(_masters.FindItemMaster(id), loc);
    for (const auto& [id, loc] : reader.Traps.value_or(FixedFloorReader::Things()))
        if (const auto* trap = _masters.Masters.GetTrap(id)) _result.FieldTraps.push_back({trap, loc});
    for (const auto& [id, loc] : reader.Tips.value_or(FixedFloorReader::Things()))
        if (const auto* tips = _masters.Masters.GetTips(id)) _result.FieldTips.push_back({tips, loc});

    for (const auto* layer : {&reader.Items, &reader.Traps})
        for (const auto& thing : layer->value_or(FixedFloorReader::Things())) std::erase(objectCandidates, thing.Loc);
    Shuffle(enemyCandidates, _random);
    Shuffle(objectCandidates, _random);
    std::erase_if(enemyCandidates, [&](Loc loc) {
        return std::ranges::any_of(_result.Enemies, [&](const auto& enemy) {
            return enemy.Master->IsQuad ? std::ranges::count(enemy.Loc.Quad(), loc) > 0 : enemy.Loc == loc;
        });
    });
    Place(counts, false, enemyCandidates, objectCandidates);
}

FloorBuilder::Counts FloorBuilder::DrawCounts() {
    Counts counts;
    counts.Enemies = Utils::RandomRange(_setting.PlaceEnemyMinCount, _setting.PlaceEnemyMaxCount, _random);
    counts.Items = Utils::RandomRange(_setting.PlaceItemMinCount, _setting.PlaceItemMaxCount, _random);
    counts.Traps = Utils::RandomRange(_setting.PlaceTrapMinCount, _setting.PlaceTrapMaxCount, _random);
    return counts;
}

// Never on the stairs; on the first and the last floor not in the stairs' room either.
Loc FloorBuilder::RandomPlayerPlaceLoc() {
    auto& floor = *_result.Floor;
    const bool isAnyRoom = floor.Rooms().size() < 2 || (_dungeon.FloorNumber != 1 && !_dungeon.IsBottomFloor());
    for (int tries = 0; tries < 200; tries++) {
        const Room& room = ChooseOne(floor.Rooms(), _random);
        if (room.RoomCellLocs.empty()) continue;  // all water
        const Loc loc = room.RandomRoomCellLoc(_random);
        if (loc != floor.StairsLoc() && (isAnyRoom || !floor.IsSameRoom(loc, floor.StairsLoc()))) return loc;
    }
    for (const Loc loc : floor.CollectRoomCellLocs())
        if (loc != floor.StairsLoc()) return loc;
    return {};
}

std::vector<Loc> FloorBuilder::PlaceEnemyHouseIfNeeded(const std::vector<Loc>& candidates) {
    if (!Utils::IsFire(_setting.MHProbability, _random)) return candidates;
    Counts counts;
    counts.Enemies = Utils::RandomRange(_setting.MHPlaceEnemyMinCount, _setting.MHPlaceEnemyMaxCount, _random);
    const auto isPlayerIn = [&](const Room* room) { return room->IsInside(_result.PlayerLoc); };
    std::vector<Room*> all, fitting;
    for (Room& room : _result.Floor->Rooms()) all.push_back(&room);
    std::ranges::copy_if(all, std::back_inserter(fitting), [&](const Room* room) {
        return int32_t(room->RoomCellLocs.size()) >= counts.Enemies && !(_dungeon.FloorNumber == 1 && isPlayerIn(room));
    });
    if (fitting.empty()) {
        std::ranges::remove_copy_if(all, std::back_inserter(fitting), isPlayerIn);
        std::ranges::stable_sort(fitting, std::greater(), [](const Room* room) { return room->RoomCellLocs.size(); });
    }
    if (fitting.empty()) return candidates;
    Room* house = ChooseOne(fitting, _random);
    if (isPlayerIn(house)) house = ChooseOne(fitting, _random);  // drawn once more, and that result stands
    house->IsEnemyHouse = true;

    auto [inside, others] = Partition(candidates, [&](Loc loc) { return house->IsInside(loc); });
    Shuffle(inside, _random);
    counts.Items = Utils::RandomRange(_setting.MHPlaceItemMinCount, _setting.MHPlaceItemMaxCount, _random);
    counts.Traps = Utils::RandomRange(_setting.MHPlaceTrapMinCount, _setting.MHPlaceTrapMaxCount, _random);
    Place(counts, true, inside, inside);
    return others;
}

void FloorBuilder::Place(Counts counts, bool isEnemyHouse, const std::vector<Loc>& enemyCandidates,
                         std::vector<Loc> objectCandidates) {
    const int32_t floorId = _dungeon.FloorId();
    auto enemyIds =
        PickUp(_masters.CollectFloorEnemyMasters({&floorId, 1}), &FloorEnemyMaster::EnemyId, counts.Enemies, _random);
    for (const auto& enemy : _setting.FloorPrearrangedEnemies)
        if (Utils::IsFire(enemy.Probability, _random)) enemyIds.push_back(enemy.EnemyMasterId);
    const auto mimicEnemyIds = PlaceEnemies(enemyIds, isEnemyHouse, enemyCandidates);

    Shuffle(objectCandidates, _random);
    std::erase(objectCandidates, _result.Floor->StairsLoc());
    const auto first = _result.FieldItems.size();
    PlaceItems(counts.Items, mimicEnemyIds, objectCandidates);
    std::erase_if(objectCandidates, [&](Loc loc) {
        return _result.Floor->IsInnerEntrance(loc) ||
               std::any_of(_result.FieldItems.begin() + std::ptrdiff_t(first), _result.FieldItems.end(),
                           [&](const auto& item) { return item->Loc == loc; });
    });
    const auto trapIds =
        PickUp(_masters.CollectFloorTrapMasters(floorId), &FloorTrapMaster::TrapId, counts.Traps, _random);
    for (std::size_t i = 0; i < std::min(trapIds.size(), objectCandidates.size()); i++)
        if (const auto* trap = _masters.Masters.GetTrap(trapIds[i]))
            _result.FieldTraps.push_back({trap, objectCandidates[i]});
}

// Returns the mimics, which are placed as items.
std::vector<int32_t> FloorBuilder::PlaceEnemies(const std::vector<int32_t>& ids, bool isEnemyHouse,
                                                const std::vector<Loc>& candidates) {
    const auto& floor = *_result.Floor;
    std::vector<int32_t> mimicEnemyIds;
    auto id = ids.begin();
    bool isOneWithPlayer = false;
    for (const Loc loc : candidates) {
        if (id == ids.end()) break;
        if (loc == _result.PlayerLoc || (!isEnemyHouse && floor.IsInnerEntrance(loc))) continue;
        // On a dungeon's first floor, at most one enemy starts in the player's room.
        const bool isWithPlayer =
            !isEnemyHouse && _dungeon.FloorNumber == 1 && floor.IsSameRoom(loc, _result.PlayerLoc);
        if (isWithPlayer && std::exchange(isOneWithPlayer, true)) continue;
        const auto* enemy = _masters.FindEnemyMaster(*id++);
        if (!enemy) continue;
        if (enemy->SkillId() == SkillType::Mimic)
            mimicEnemyIds.push_back(enemy->Id);
        else
            _result.Enemies.push_back({{enemy, loc}});
    }
    return mimicEnemyIds;
}

// Random items, then fixed ones, then the mimics; those for which no cell is left are dropped.
void FloorBuilder::PlaceItems(int32_t count, const std::vector<int32_t>& mimicEnemyIds,
                              const std::vector<Loc>& candidates) {
    const bool isExcludeEscape = _dungeon.IsExcludeDungeonEscapeItemInFloorPlacement();
    auto rows = _masters.CollectFloorItemMasters(_dungeon.FloorId(), isExcludeEscape);
    if (IsIdentified(_dungeon.GetItemIdentificationFlags(), ItemCategoryType::Magic))
        std::erase_if(rows, [](const FloorItemMaster* row) {  // useless where scrolls are known from the start
            const auto* item = row->ItemMaster();
            return item->Type == ItemCategoryType::Magic &&
                   (item->SkillId() == SkillType::Seal ||
                    item->SkillId() == SkillType::ForgetMinimapAndIncreaseSatiety);
        });
    const auto drawn = PickUp(rows, &FloorItemMaster::ItemId, count, _random);
    auto prearranged = _setting.ItemMasters();
    if (isExcludeEscape)
        std::erase_if(prearranged, [](const ItemMaster* item) { return item->HasDungeonEscapeSkill(); });

    std::vector<const ItemMaster*> masters;
    for (const int32_t id : drawn) masters.push_back(_masters.FindItemMaster(id));
    masters.insert(masters.end(), prearranged.begin(), prearranged.end());
    for (std::size_t i = 0; i < std::min(candidates.size(), masters.size() + mimicEnemyIds.size()); i++) {
        if (i < masters.size()) {
            DungeonItem* item = AddItem(masters[i], candidates[i]);
            if (item && i < drawn.size()) CurseWithProbability(*item);
        } else if (DungeonItem* item = AddItem(_masters.RandomChooseItemMasterForMimic(_random), candidates[i])) {
            item->MimicEnemyId = mimicEnemyIds[i - masters.size()];
        }
    }
}

DungeonItem* FloorBuilder::AddItem(const ItemMaster* master, Loc loc) {
    auto item = master ? _items.Create(*master, _dungeon.Master, _dungeon.FloorNumber, _random) : nullptr;
    if (item) _result.FieldItems.push_back(std::make_shared<FieldItemContentModel>(item, loc));
    return item.get();
}

void FloorBuilder::CurseWithProbability(DungeonItem& item) {
    if (!item.HasAbility(AbilityType::NoEffectCurse) &&
        Utils::IsFirePermyriad(_dungeon.CurseProbability(item.Type()), _random))
        item.IsCursed = true;
}

}  // namespace pelmora
