#include "dungeon/actors/act_walk.h"

#include "dungeon/actors/act_player.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"

namespace pelmora {

ActWalk::ActWalk(CharacterBase& actor, std::initializer_list<Loc> cells)
    : Act(actor, ActKind::Move), _count(int(cells.size())), _duration(actor.Sys.Config.WalkingDuration) {
    _cells[0] = actor.Loc();
    std::copy(cells.begin(), cells.end(), &_cells[1]);
}

bool ActWalk::Update(MainSystem& sys) {
    const float legTime = _duration / float(_count);
    for (;;) {
        const int leg = std::min(int(_elapsed / legTime), _count - 1);
        if (leg <= _leg) break;
        ++_leg;
        const Loc from = _cells[std::size_t(_leg)], to = _cells[std::size_t(_leg) + 1];
        Actor.PlayWalk(from.Toward(to));
        OnLeg(sys, from, to);
        if (_leg == 0 && IsSkipped(sys)) {
            if (_count > 1) Actor.PlayWalk(to.Toward(NextLoc()));
            return true;
        }
    }
    _elapsed += 1.f / kTicksPerSecond;
    const bool isOver = _elapsed >= _duration;
    if (isOver) {
        Actor.SetPosition(NextLoc().ToPosition());
    } else {
        const Loc from = _cells[std::size_t(_leg)], to = _cells[std::size_t(_leg) + 1];
        const Vec3 a = from.ToPosition(), b = to.ToPosition();
        const float t = std::clamp((_elapsed - float(_leg) * legTime) / legTime, 0.f, 1.f);
        Actor.SetPosition({a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t, Depth::GetMovingPositionZ(from, to)});
    }
    OnStep(sys);
    return isOver;
}

ActPlayerMove::ActPlayerMove(Player& player, Dir dir, FieldItemRef item)
    : ActWalk(player, {player.Loc().Forward(dir)}), _dir(dir), _item(std::move(item)) {}
void ActPlayerMove::OnLeg(MainSystem& sys, Loc from, Loc to) {
    sys.UpdateSpotlight(to);
    sys.OnPlayerMoving(from, to);
}
void ActPlayerMove::OnStep(MainSystem& sys) {
    sys.Player().SyncCameraPosition();
    sys.UpdatePassageSpotlightPosition(Actor.Position());
}
void ActPlayerMove::OnFinished(MainSystem& sys) {
    sys.OnPlayerActFinished();
    const Loc from = Actor.Loc();
    ActWalk::OnFinished(sys);
    if (_item) TakeFieldItem(_item, sys);
    const bool isAnotherRoom = sys.OnPlayerMoved(from, NextLoc());
    ShouldSaveInterruptionData = _item || isAnotherRoom;
}

ActEnemyMove::ActEnemyMove(Enemy& enemy, std::initializer_list<Loc> cells, Loc playerNextLoc)
    : ActWalk(enemy, cells), _playerNextLoc(playerNextLoc) {
    ConsumptionActCount = int32_t(cells.size());
    if (cells.size() == 1) enemy.NextLoc = NextLoc();
}
bool ActEnemyMove::IsSkipped(MainSystem& sys) {
    return !static_cast<Enemy&>(Actor).IsBoss() &&
           sys.CanSkipEnemyMoveAnimation(Actor.Loc(), NextLoc(), _playerNextLoc);
}
void ActEnemyMove::OnLeg(MainSystem& sys, Loc, Loc to) {
    if (ConsumptionActCount > 1) Actor.SetVisible(sys.IsVisibleFromPlayer(to, _playerNextLoc));
}

bool ActEnemyStay::Update(MainSystem&) {
    if (_dir) Actor.PlayWalk(*_dir);
    return true;
}

}  // namespace pelmora
