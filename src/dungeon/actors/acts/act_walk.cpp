#include "dungeon/actors/acts/act_walk.h"

#include "dungeon/actors/acts/act_player.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/core/run/sight.h"

namespace pelmora {

ActWalk::ActWalk(CharacterBase& actor, std::initializer_list<Loc> cells)
    : Act(actor, ActKind::Move), _count(int(cells.size())), _ticks(TicksOf(actor.Sys.Config.WalkingDuration)) {
    _cells[0] = actor.Loc();
    std::copy(cells.begin(), cells.end(), &_cells[1]);
}

bool ActWalk::Update(MainSystem& sys) {
    if (_leg < 0 && IsSkipped(sys)) {
        Actor.PlayWalk(_cells[std::size_t(_count) - 1].Toward(NextLoc()));
        return true;
    }
    const int leg = _tick * _count / _ticks;
    const Loc from = _cells[std::size_t(leg)], to = _cells[std::size_t(leg) + 1];
    if (leg != _leg) {
        _leg = leg;
        Actor.PlayWalk(from.Toward(to));
        OnLeg(sys, from, to);
    }
    const bool isOver = ++_tick == _ticks;
    Actor.SetPosition(isOver
                          ? NextLoc().ToPosition()
                          : Lerp(from.ToPosition(), to.ToPosition(), float(_tick * _count) / float(_ticks) - float(leg),
                                 Depth::GetMovingPositionZ(from, to)));
    OnStep(sys);
    return isOver;
}

ActPlayerMove::ActPlayerMove(Player& player, Dir dir, FieldItemRef item)
    : ActWalk(player, {player.Loc().Forward(dir)}), _dir(dir), _item(std::move(item)) {}
void ActPlayerMove::OnLeg(MainSystem& sys, Loc from, Loc to) {
    UpdateSpotlight(to, sys);
    OnPlayerMoving(from, to, sys);
}
void ActPlayerMove::OnStep(MainSystem& sys) {
    sys.Player().SyncCameraPosition();
    UpdatePassageSpotlightPosition(Actor.Position(), sys);
}
void ActPlayerMove::OnFinished(MainSystem& sys) {
    sys.OnPlayerActFinished();
    const Loc from = Actor.Loc();
    ActWalk::OnFinished(sys);
    if (_item) TakeFieldItem(_item, sys);
    const bool isAnotherRoom = OnPlayerMoved(from, NextLoc(), sys);
    ShouldSaveInterruptionData = _item || isAnotherRoom;
}

ActEnemyMove::ActEnemyMove(Enemy& enemy, std::initializer_list<Loc> cells, Loc playerNextLoc)
    : ActWalk(enemy, cells), _playerNextLoc(playerNextLoc) {
    ConsumptionActCount = int32_t(cells.size());
    if (cells.size() == 1) enemy.NextLoc = NextLoc();
}
bool ActEnemyMove::IsSkipped(MainSystem& sys) {
    const auto isHidden = [&](Loc from, Loc to) { return CanSkipEnemyMoveAnimation(from, to, _playerNextLoc, sys); };
    return !static_cast<Enemy&>(Actor).IsBoss() && isHidden(Actor.Loc(), Cell(1)) && isHidden(Cell(1), NextLoc());
}
void ActEnemyMove::OnLeg(MainSystem& sys, Loc, Loc to) {
    if (ConsumptionActCount > 1) Actor.SetVisible(IsVisibleFromPlayer(to, _playerNextLoc, sys));
}
void ActEnemyMove::OnFinished(MainSystem& sys) {
    ActWalk::OnFinished(sys);
    OnLeg(sys, NextLoc(), NextLoc());  // a skipped walk had none, and may end in the player's sight
}

bool ActEnemyStay::Update(MainSystem&) {
    if (_dir) Actor.PlayWalk(*_dir);
    return true;
}

}  // namespace pelmora
