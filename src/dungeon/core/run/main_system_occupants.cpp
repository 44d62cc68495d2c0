#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/locatable_object_finder.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/effect_anim.h"

namespace pelmora {

void MainSystem::SetPlayer(std::unique_ptr<pelmora::Player> player) {
    _player = std::move(player);
    _messageManager.HeroName = _player->Name();
    _uiView = std::make_unique<UIView>(Screen.Get());
    _uiView->Init(*this);
    _subscriptions += _player->ItemIdentificationManager.ObserveIdentify.Subscribe(
        [this](int32_t itemMasterId) { OnItemIdentifiedDirectly(itemMasterId); });
    _subscriptions += _player->ObserveItemSorted.Subscribe([this] { ReplayManager.OnItemSorted(); });
}
Enemy& MainSystem::AddEnemy(std::unique_ptr<Enemy> enemy) {
    _enemies.push_back(enemy.get());
    if (enemy->IsBoss()) PlayAside(EffectAnim::BossHpProgress(*enemy));
    return *_everybody.emplace_back(std::move(enemy));
}
void MainSystem::RemoveEnemy(Enemy& enemy, DeathCauseType cause) {
    if (std::erase(_enemies, &enemy)) _removedOnTurn.push_back(&enemy);
    enemy.SetVisible(false);
    if (enemy.IsStairsKeeper()) _floor->ShowStairs();  // it stood on them
    if (DrawCaptureEnemy(enemy, cause)) _capturedEnemiesOnTurn.push_back(&enemy);
}
Enemy* MainSystem::FindEnemy(Loc loc) const {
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

FindFrontResult MainSystem::FindFront(Loc loc, Dir front, int32_t range, bool isPlayerFound) const {
    using enum FindFrontResultType;
    for (; range > 0; range--) {
        const Loc next = loc.Forward(front);
        if (_floor->IsWallCell(next)) return {Wall, next, loc};
        CharacterBase* found = FindEnemy(next);
        if (isPlayerFound && _player->Loc() == next) found = _player.get();
        if (found) return {Character, next, loc, found};
        loc = next;
    }
    return {Nothing, loc, loc.Backward(front)};
}
FindFrontResult MainSystem::FindFrontEnemy(Loc src, Dir front, int32_t range) const {
    return FindFront(src, front, range, false);
}
FindFrontResult MainSystem::FindFrontCharacter(Loc src, Dir front, int32_t range) const {
    return FindFront(src, front, range, true);
}
Loc MainSystem::FindFrontWall(Loc src, Dir front) const {
    while (!_floor->IsWallCell(src)) src = src.Forward(front);
    return src;
}

EnemyList MainSystem::CollectFrontEnemyThrough(Loc loc, Dir front, bool isStoppedByWall) const {
    const auto enemies = CreateEnemyFinder();
    EnemyList found;
    for (; _floor->InFloor(loc) && !(isStoppedByWall && _floor->IsWallCell(loc)); loc = loc.Forward(front))
        if (auto* enemy = enemies.Find(loc); enemy && (found.empty() || found.back() != enemy)) found.push_back(enemy);
    return found;
}
EnemyList MainSystem::CollectFrontEnemyThroughToWall(Loc src, Dir front) const {
    return CollectFrontEnemyThrough(src, front, true);
}
EnemyList MainSystem::CollectFrontEnemyThroughToEdge(Loc src, Dir front) const {
    return CollectFrontEnemyThrough(src, front, false);
}

namespace {
template <class Test>
EnemyList Filter(const EnemyList& enemies, Test test) {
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
    return !_floor->IsWallCell(loc) && loc != _player->Loc() && !(disallowWater && _floor->IsWaterCell(loc)) &&
           !FindEnemy(loc);
}
std::optional<Loc> MainSystem::ChooseFreeNeighbor(Loc loc) const {
    auto cells = loc.Neighbors();
    Shuffle(cells, Random());
    const auto free = std::ranges::find_if(cells, [&](Loc cell) { return CanPlaceCharacter(cell, true); });
    return free == cells.end() ? std::nullopt : std::optional(*free);
}
bool MainSystem::CanPlaceQuadCharacter(const CharacterBase& character, Loc loc) const {
    return std::ranges::all_of(loc.Quad(), [&](Loc cell) {
        const bool isTaken = cell == _player->Loc() || std::ranges::any_of(_enemies, [&](const Enemy* enemy) {
                                 return enemy != &character && enemy->IsOccupy(cell);
                             });
        return !isTaken && _floor->InRoomExcludeWallCell(cell) &&
               (character.CanMoveWater() || !_floor->IsWaterCell(cell));
    });
}
bool MainSystem::IsInvalidFloorSituation() const {
    const auto isWall = [&](Loc loc) { return _floor->IsWallCell(loc); };
    return isWall(_player->Loc()) || std::ranges::any_of(FieldItems, isWall, &FieldItemContentModel::Loc) ||
           std::ranges::any_of(FieldTraps, isWall, [](const FieldTrapRef& trap) { return trap->Loc; }) ||
           std::ranges::any_of(_enemies, [&](const Enemy* enemy) {
               return enemy->IsQuad() ? std::ranges::any_of(enemy->Loc().Quad(), isWall) : isWall(enemy->Loc());
           });
}
bool MainSystem::CanPlaceItem(Loc loc) const {
    return _floor->IsRoomCellOrPassageCell(loc) && loc != _floor->StairsLoc() && !FindFieldItem(loc) &&
           !FindFieldTrap(loc);
}

}  // namespace pelmora
