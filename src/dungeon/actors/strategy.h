#pragma once
#include "base/path_finder.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/character_map.h"
#include "dungeon/actors/enemy.h"

namespace pelmora {

// What the enemies do next. Every rule is a Logic_ that adds at most one act and tells whether the enemy is settled.
// strategy.cpp: who is asked, in which order; strategy_tries.cpp: single steps and blows, lines of sight;
// strategy_move.cpp: walking; strategy_special.cpp: bread pursuers, bosses, blockers; strategy_skill.cpp: when a skill
// is used.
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
    void PlanSecondAct(Enemy& enemy);

    bool Logic_MoveDefault(Plan p);
    bool Logic_MovePassage(Plan p);
    bool Logic_MoveRoom(Plan p);
    bool Logic_MoveRandom(Plan p);
    bool Logic_MoveQuad(Plan p);
    bool Logic_Runaway(Plan p);
    bool Logic_RunawayInRoom(Plan p);
    bool Logic_NaiveRunaway(Plan p);
    bool Logic_Confusion(Plan p);
    bool Logic_Blindness(Plan p);
    bool Logic_BlindnessForward(Plan p, Dir front);
    bool Logic_ShootArrowAttack(Plan p);
    bool Logic_BreadPursuer(Plan p);
    bool Logic_Boss(Plan p);
    bool Logic_BossAttributeChanger(Plan p);
    std::optional<Dir> Logic_CrownSlime_Search(Plan p) const;
    bool Logic_Blocker(Plan p);
    bool Logic_SkillAttack(Plan p);
    bool Logic_Healer(Plan p);
    bool Logic_SkillSwordSlimeFusion(Plan p);
    bool CheckBuffDeactivation(Plan p);
    std::optional<SkillBase> FindCounterSkill(Plan p) const;
    bool ShouldInvokeSkillAttack(Plan p) const;
    bool IsMatchSkillCondition(Plan p) const;
    bool IsMatchSkillCondition_CanDirectAttack(Plan p) const;

    // ── tries: each adds one act and says true, or changes nothing
    bool Stay(Plan p, std::optional<Dir> dir = {});  // always true
    bool TryMoveTo(Plan p, Loc to);
    bool TryMoveQuadDir(Plan p, Dir front);
    bool TryMoveDir(Plan p, Dir front) {
        return p.enemy.IsQuad() ? TryMoveQuadDir(p, front) : TryMoveTo(p, p.loc.Forward(front));
    }
    template <class Dirs>
    bool TryMoveDirs(Plan p, const Dirs& dirs) {
        return std::ranges::any_of(dirs, [&](Dir dir) { return TryMoveDir(p, dir); });
    }
    template <class Locs>
    bool TryMoveToAny(Plan p, const Locs& cells) {
        return std::ranges::any_of(cells, [&](Loc cell) { return TryMoveTo(p, cell); });
    }
    bool TryApproach(Plan p, Loc dest) { return TryMoveToAny(p, Approach(p.loc, dest)); }
    bool TryAdvance(Plan p);  // keeps going, turning as little as possible
    bool TryAttack(Plan p, CharacterBase& target, Loc targetLoc);
    bool TryDirectAttack(Plan p, Dir front);
    bool TryDirectBossAttack(Plan p);
    bool UseSkill(Plan p, CharacterBase& target, std::optional<Loc> targetLoc = {},
                  std::optional<SkillBase> skill = {});  // always true

    // ── who stands where
    static std::array<Loc, 5> Approach(Loc from, Loc to);
    static Dir Heading(Plan p) { return p.loc == p.enemy.Loc() ? p.enemy.Dir : p.enemy.Loc().Toward(p.loc); }
    bool IsStealth() const;
    bool IsPlayerSeen(Plan p) const;
    bool IsNeighborEnemyTo(Plan p, Loc to) const;
    std::optional<Loc> FindDirectAttackTarget(Plan p, Dir front) const;
    struct HitResult {
        bool IsPlayer;
        int32_t Distance;
    };
    HitResult FindHitTarget(Loc src, Dir dir) const;  // what a straight shot meets first
    bool IsOnStraightLine(Plan p, int32_t range) const;
    bool IsStraightLineInRoom(Plan p) const;

    MainSystem* _sys = nullptr;
    Loc _playerNextLoc;
    CharacterMap _cmap;
    ActList _acts;
    std::vector<char> _actDecided;
    AStarPathFinder _pathFinder{100, true};
};

}  // namespace pelmora
