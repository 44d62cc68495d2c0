/*
 * Keeps what stands and lies on a floor and answers where things are. SetDungeon, SetPlayer and
 * SetFloor install the parts of a run and CleanupFloor empties the floor again. Characters are
 * owned by _everybody while _enemies holds plain pointers into it, and the searches here go
 * through _enemies and the field lists. The line searches share two helpers, one that stops at the
 * first obstacle and one that passes through enemies.
 */
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/locatable_object_finder.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/field_items_view.h"
#include "dungeon/view/map_view.h"
#include "dungeon/view/ui_view.h"

namespace pelmora {

void MainSystem::SetDungeon(std::unique_ptr<pelmora::Dungeon> dungeon) {
    _dungeon = std::move(dungeon);
    // The aliases come from a generator of their own, seeded with the floor seed. The same seed
    // gives the same names after a resume, and the game's own random state is not advanced.
    auto random = XorshiftRandom::FromSeed(uint32_t(_dungeon->FloorGenerationRandomSeed));
    _aliasMaker = std::make_unique<AliasMaker>(_masterGetter->Masters, random);
    // This puts the counter at its starting value. A resumed run has to set the later value after
    // this call.
    ItemFactory.ItemIdCounter = _dungeon->InitialItemIdCounter;
    ItemFactory.IdentificationFlags = _dungeon->GetItemIdentificationFlags();
    // The factory gets a plain pointer. It must be set again whenever _aliasMaker is replaced, or
    // it would point to a destroyed object.
    ItemFactory.Aliases = _aliasMaker.get();
    AchievementRecorder = DungeonAchievementRecorder(_masterGetter->Masters);
}

namespace {
// Identifying one item identifies its whole kind.
void OnItemIdentifiedDirectly(int32_t itemMasterId, MainSystem& sys) {
    // An item can be in three places: on the floor, with the player, or stolen by an enemy.
    // Leaving one out would show the same kind under two names.
    for (const auto& thing : sys.FieldItems)
        if (thing->Item->MasterId() == itemMasterId) thing->Item->IdentifyIndirectly();
    sys.Player().IdentifyItemIndirectlyByMasterId(itemMasterId);
    for (const auto* enemy : sys.GetEnemies())
        if (enemy->StolenItem && enemy->StolenItem->MasterId() == itemMasterId) enemy->StolenItem->IdentifyIndirectly();
}
}  // namespace

// The player must be in place before the view is initialised and the subscriptions are made.
// SetFloor looks for the minimap frame of this view, so it should come afterwards.
void MainSystem::SetPlayer(std::unique_ptr<pelmora::Player> player) {
    _player = std::move(player);
    Msg().HeroName = _player->Name();
    _uiView = std::make_unique<UIView>(Screen.Get());
    _uiView->Init(*this);
    Subscriptions += _player->ItemIdentificationManager.ObserveIdentify.Subscribe(
        [this](int32_t itemMasterId) { OnItemIdentifiedDirectly(itemMasterId, *this); });
    Subscriptions += _player->ObserveItemSorted.Subscribe([this] { ReplayManager.OnItemSorted(); });
}

void MainSystem::SetFloor(std::unique_ptr<pelmora::Floor> floor) {
    // The view was built on the old floor and layers, so it goes before either of them is
    // replaced.
    _mapView.reset();
    _layers->RemoveAllLayer();
    _floor = std::move(floor);
    auto& stage = *Global.KinetraView->Parent();
    // Without a view or a frame in it, the minimap layer is placed on the stage itself.
    auto* minimapFrame = _uiView ? _uiView->MinimapFrame() : nullptr;
    _layers->CreateAllLayer(stage, minimapFrame ? *minimapFrame : stage);
    _mapView = std::make_unique<pelmora::MapView>(*_floor, *_layers);
    for (const bool isInFront : {false, true})
        _layers->GetLayer(Layer::Item).AddComponent<FieldItemsView>(FieldItems, isInFront);
}

void MainSystem::CleanupFloor() {
    _actUpdater->Clear();
    _pictures = std::make_unique<RoutineRunner>();
    _jobQueue.clear();
    // The pointers in _enemies go before their owners in _everybody, so that none of them is left
    // pointing to a destroyed enemy.
    _enemies.clear();
    _removedOnTurn.clear();
    _capturedEnemiesOnTurn.clear();
    EnemyCrystalDropCountdownCounter = 0;
    DashAndStep->ForgetAdjacentEnemies();
    // Everyone is disposed before the first object is destroyed, while the layers are still there.
    for (const auto& enemy : _everybody) enemy->Dispose();
    _everybody.clear();
    _mapView.reset();
    _layers->RemoveAllLayer();
    FieldItems.clear();
    FieldTraps.clear();
    FieldTips.clear();
    Config.WalkingDuration = Config.GetWalkingDuration(WalkingMode::Walking);
    Config.MotionPace = 1;
}

// The plain pointer is taken before the move empties the argument. The returned reference stays
// valid when the lists grow, because the enemy itself lives on the heap.
Enemy& MainSystem::AddEnemy(std::unique_ptr<Enemy> enemy) {
    _enemies.push_back(enemy.get());
    if (enemy->IsBoss()) PlayAside(EffectAnim::BossHpProgress(*enemy));
    return *_everybody.emplace_back(std::move(enemy));
}
Enemy* MainSystem::FindEnemy(Loc loc) const {
    // IsOccupy is asked instead of comparing Loc, so an enemy that covers several cells is found
    // from each of them.
    const auto found = std::ranges::find_if(_enemies, [&](const Enemy* enemy) { return enemy->IsOccupy(loc); });
    return found == _enemies.end() ? nullptr : *found;
}
LocatableObjectFinder<Enemy> MainSystem::CreateEnemyFinder() const {
    return {_enemies, *_floor};
}
int32_t MainSystem::CountEnemies(const std::function<bool(const Enemy&)>& test) const {
    return int32_t(std::ranges::count_if(_enemies, [&](const Enemy* enemy) { return test(*enemy); }));
}

namespace {
template <class Ref>
Ref FindAt(const std::vector<Ref>& things, Loc loc) {
    const auto found = std::ranges::find_if(things, [&](const Ref& thing) { return Loc(thing->Loc) == loc; });
    return found == things.end() ? nullptr : *found;
}
}  // namespace

bool MainSystem::RemoveFieldItem(const FieldItemRef& item) {
    return std::erase(FieldItems, item) > 0;
}
void MainSystem::RemoveFieldTrap(const FieldTrapRef& trap) {
    // The sprite is disposed explicitly because others may still hold a reference to the trap
    // after it leaves the list.
    trap->Sprite.Dispose();
    std::erase(FieldTraps, trap);
}
FieldItemRef MainSystem::FindFieldItem(Loc loc) const {
    return FindAt(FieldItems, loc);
}
FieldTrapRef MainSystem::FindFieldTrap(Loc loc) const {
    return FindAt(FieldTraps, loc);
}
FieldTipsRef MainSystem::FindFieldTips(Loc loc) const {
    return FindAt(FieldTips, loc);
}
FieldItemRef MainSystem::FindFieldItemById(int32_t itemId) const {
    const auto found = std::ranges::find_if(FieldItems, [&](const auto& thing) { return thing->Item->Id == itemId; });
    return found == FieldItems.end() ? nullptr : *found;
}

namespace {
// The search starts one cell ahead, so whoever stands on loc is not found. The result carries the
// cell reached, the cell before it and the character if there is one. With range 3 and an enemy
// two cells ahead, it gives the second cell, then the first, and the enemy. If nothing is met, it
// gives the last cell in range and the one behind it.
FindFrontResult FindFront(Loc loc, Dir front, int32_t range, bool isPlayerFound, const MainSystem& sys) {
    using enum FindFrontResultType;
    for (; range > 0; range--) {
        const Loc next = loc.Forward(front);
        if (sys.Floor().IsWallCell(next)) return {Wall, next, loc};
        CharacterBase* found = sys.FindEnemy(next);
        // The player is in no enemy list and has to be compared separately.
        if (isPlayerFound && sys.Player().Loc() == next) found = &sys.Player();
        if (found) return {Character, next, loc, found};
        loc = next;
    }
    return {Nothing, loc, loc.Backward(front)};
}
EnemyList CollectFrontEnemyThrough(Loc loc, Dir front, bool isStoppedByWall, const MainSystem& sys) {
    const auto enemies = sys.CreateEnemyFinder();
    EnemyList found;
    // Here the starting cell itself is included. A large enemy fills neighbouring cells of the
    // line, so comparing with the last one found is enough to list it once.
    for (; sys.Floor().InFloor(loc) && !(isStoppedByWall && sys.Floor().IsWallCell(loc)); loc = loc.Forward(front))
        if (auto* enemy = enemies.Find(loc); enemy && (found.empty() || found.back() != enemy)) found.push_back(enemy);
    return found;
}
}  // namespace

FindFrontResult MainSystem::FindFrontEnemy(Loc src, Dir front, int32_t range) const {
    return FindFront(src, front, range, false, *this);
}
FindFrontResult MainSystem::FindFrontCharacter(Loc src, Dir front, int32_t range) const {
    return FindFront(src, front, range, true, *this);
}
// There is no range, so a wall must stand somewhere ahead. A starting cell that is itself a wall
// is returned unchanged.
Loc MainSystem::FindFrontWall(Loc src, Dir front) const {
    while (!_floor->IsWallCell(src)) src = src.Forward(front);
    return src;
}

EnemyList MainSystem::CollectFrontEnemyThroughToWall(Loc src, Dir front) const {
    return CollectFrontEnemyThrough(src, front, true, *this);
}
EnemyList MainSystem::CollectFrontEnemyThroughToEdge(Loc src, Dir front) const {
    return CollectFrontEnemyThrough(src, front, false, *this);
}

namespace {
template <class Test>
EnemyList Filter(const EnemyList& enemies, Test test) {
    // The result keeps the order of _enemies, so whoever goes through it meets the enemies in the
    // same order each time.
    EnemyList found;
    std::ranges::copy_if(enemies, std::back_inserter(found), test);
    return found;
}
}  // namespace

EnemyList MainSystem::CollectNeighborEnemies(Loc loc) const {
    return Filter(_enemies, [&](const Enemy* enemy) { return enemy->IsNeighbor(loc); });
}
EnemyList MainSystem::CollectEnemyInRoom(const Room& room, bool isIncludingOuterEntrance) const {
    return Filter(_enemies, [&](const Enemy* enemy) {
        return isIncludingOuterEntrance ? room.IsInsideIncludingOutside(enemy->Loc()) : room.IsInside(enemy->Loc());
    });
}

// ── whether there is a place

bool MainSystem::CanPlaceCharacter(Loc loc, bool disallowWater) const {
    // Items, traps and stairs don't keep a character out; walls, the player and enemies do, and
    // water if the caller says so.
    return !_floor->IsWallCell(loc) && loc != _player->Loc() && !(disallowWater && _floor->IsWaterCell(loc)) &&
           !FindEnemy(loc);
}
std::optional<Loc> MainSystem::ChooseFreeNeighbor(Loc loc) const {
    auto cells = loc.Neighbors();
    // Shuffling first makes the first fitting cell a random choice. The shuffle takes place even
    // when no neighbour turns out to be free.
    Shuffle(cells, Random());
    const auto free = std::ranges::find_if(cells, [&](Loc cell) { return CanPlaceCharacter(cell, true); });
    return free == cells.end() ? std::nullopt : std::optional(*free);
}
bool MainSystem::CanPlaceItem(Loc loc) const {
    // An item needs a cell without stairs, trap or other item, so that a cell offers one thing to
    // act on. Characters are not asked about: an item can drop under someone's feet.
    return _floor->IsRoomCellOrPassageCell(loc) && loc != _floor->StairsLoc() && !FindFieldItem(loc) &&
           !FindFieldTrap(loc);
}

}  // namespace pelmora
