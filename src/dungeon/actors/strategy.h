#pragma once
#include "base/path_finder.h"
#include "dungeon/actors/act_updater.h"
#include "dungeon/actors/character_map.h"
#include "dungeon/actors/enemy.h"

namespace pelmora {

// What the enemies do next. Every rule is a Logic_ that adds at most one act and tells whether the enemy is settled.
// strategy.cpp: who is asked, in which order; strategy_tries.cpp: single steps and blows; strategy_move.cpp: walking;
// strategy_special.cpp: bread pursuers, bosses, blockers; strategy_skill.cpp: when a skill is used.
class Strategy {
public:
    // Plans everybody who can act, as if the player stood on its next cell already. Sorts the enemies: the nearest
    // first.
    ActList& Decide(EnemyList& enemies, Loc playerNextLoc, MainSystem& sys);

private:
    struct Plan {  // of one enemy, from the cell on which it will stand
        Enemy& enemy;
        Loc loc;
    };
    bool Logic_Decide(Plan p);
    bool Logic_MoveDefault(Plan p);
    bool Logic_MovePassage(Plan p);
    bool Logic_MoveRoom(Plan p);
    bool Logic_MoveRandom(Plan p);
    bool Logic_Runaway(Plan p);
    bool Logic_NaiveRunaway(Plan p);
    bool Logic_Confusion(Plan p);
    bool Logic_Blindness(Plan p);
    bool Logic_ShootArrowAttack(Plan p);
    bool Logic_BreadPursuer(Plan p);
    bool Logic_Boss(Plan p);
    bool Logic_Blocker(Plan p);
    bool Logic_SkillAttack(Plan p);

    bool TryMoveTo(Plan p, Loc to);
    bool TryApproach(Plan p, Loc dest);
    bool TryMoveQuadDir(Plan p, Dir front);
    bool TryMoveDir(Plan p, Dir front) {
        return p.enemy.IsQuad() ? TryMoveQuadDir(p, front) : TryMoveTo(p, p.loc.Forward(front));
    }
    bool TryDirectAttack(Plan p, Dir front);
    void Stay(Plan p, std::optional<Dir> dir = {});
    void PlanSecondAct(Enemy& enemy);

    bool IsStealth() const;
    bool IsPlayerSeen(Plan p) const;

    MainSystem* _sys = nullptr;
    Loc _playerNextLoc;
    CharacterMap _cmap;
    ActList _acts;
    std::vector<char> _actDecided;
    AStarPathFinder _pathFinder{100, true};
};

}  // namespace pelmora
