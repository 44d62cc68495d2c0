// Walks, and enemies that only stand. All go at once, so they are stepped and need no routine.
#pragma once
#include "dungeon/actors/acts/act.h"
#include "dungeon/actors/character_base.h"
#include "savedata/player_act_type.h"

namespace pelmora {

// A way of one or two cells in the time of one step.
class ActWalk : public Act {
public:
    ActWalk(CharacterBase& actor, std::initializer_list<Loc> cells);
    Loc NextLoc() const { return _cells[std::size_t(_count)]; }
    void OnFinished(MainSystem&) override { Actor.UpdateLoc(NextLoc()); }

protected:
    Loc Cell(int step) const { return _cells[std::size_t(step)]; }
    bool Update(MainSystem& sys) final;
    virtual bool IsSkipped(MainSystem&) { return false; }         // too far away to be watched: it arrives at once
    virtual void OnLeg(MainSystem&, Loc /*from*/, Loc /*to*/) {}  // a cell's walk begins
    virtual void OnStep(MainSystem&) {}

private:
    std::array<Loc, 3> _cells;
    int _count, _leg = -1;
    int _tick = 0;
    const int _ticks;  // whole ticks, so that a step's last tick is no shorter than the others
};

class ActPlayerMove final : public ActWalk {
public:
    ActPlayerMove(Player& player, Dir dir, FieldItemRef item);
    void OnFinished(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return {PlayerActType::Move, _dir}; }

private:
    void OnLeg(MainSystem& sys, Loc from, Loc to) override;
    void OnStep(MainSystem& sys) override;
    Dir _dir;
    FieldItemRef _item;  // lying where it ends
};

class ActEnemyMove final : public ActWalk {
public:
    ActEnemyMove(Enemy& enemy, std::initializer_list<Loc> cells, Loc playerNextLoc);

private:
    bool IsSkipped(MainSystem& sys) override;
    void OnLeg(MainSystem& sys, Loc from, Loc to) override;
    void OnFinished(MainSystem& sys) override;
    Loc _playerNextLoc;
};

class ActEnemyStay final : public Act {
public:
    ActEnemyStay(CharacterBase& enemy, std::optional<Dir> dir) : Act(enemy, ActKind::Stay), _dir(dir) {}

private:
    bool Update(MainSystem& sys) override;
    std::optional<Dir> _dir;
};

}  // namespace pelmora
