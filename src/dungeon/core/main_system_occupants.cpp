#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/main_system.h"

namespace pelmora {

bool IsMetalBody(const CharacterBase& character) {
    if (character.IsPlayer()) return false;
    const auto& enemy = static_cast<const Enemy&>(character);
    return enemy.IsMetalSlime() || enemy.IsMetalKingSlime();
}

void MainSystem::SetPlayer(std::unique_ptr<pelmora::Player> player) {
    _player = std::move(player);
    _uiView = std::make_unique<UIView>(Screen.Get());
    _uiView->Init(*this);
}
Enemy& MainSystem::AddEnemy(std::unique_ptr<Enemy> enemy) {
    _enemies.push_back(enemy.get());
    return *_everybody.emplace_back(std::move(enemy));
}
void MainSystem::RemoveEnemy(Enemy& enemy, DeathCauseType cause) {
    if (std::erase(_enemies, &enemy)) _removedOnTurn.push_back(&enemy);
    enemy.SetVisible(false);
    if (enemy.ImageId() == 51) _floor->ShowStairs();  // it stood on them
    if (DrawCaptureEnemy(enemy, cause)) _capturedEnemiesOnTurn.push_back(&enemy);
}
Enemy* MainSystem::FindEnemy(Loc loc) const {
    const auto found = std::ranges::find_if(_enemies, [&](const Enemy* enemy) { return enemy->IsOccupy(loc); });
    return found == _enemies.end() ? nullptr : *found;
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

void MainSystem::RemoveFieldItem(const FieldItemRef& item) {
    std::erase(FieldItems, item);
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

EnemyList MainSystem::CollectFrontEnemyThroughToWall(Loc, Dir) const {
    return {};
}
EnemyList MainSystem::CollectFrontEnemyThroughToEdge(Loc, Dir) const {
    return {};
}
EnemyList MainSystem::CollectNeighborEnemies(Loc) const {
    return {};
}
EnemyList MainSystem::CollectEnemyInRoom(const Room&, bool) const {
    return {};
}
bool MainSystem::CanPlaceCharacter(Loc, bool) const {
    return false;
}
bool MainSystem::CanPlaceQuadCharacter(const CharacterBase&, Loc) const {
    return false;
}
bool MainSystem::CanPlaceItem(Loc) const {
    return false;
}

}  // namespace pelmora
