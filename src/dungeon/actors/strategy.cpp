#include "dungeon/actors/strategy.h"

#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/acts/act_walk.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"

namespace pelmora {

ActList& Strategy::Decide(EnemyList& enemies, Loc playerNextLoc, MainSystem& sys) {
    _sys = &sys;
    _playerNextLoc = playerNextLoc;
    _acts.clear();
    _cmap.Reset();
    std::ranges::stable_sort(enemies, [&](const Enemy* a, const Enemy* b) {
        const int32_t da = a->Loc().SquareDistance(playerNextLoc), db = b->Loc().SquareDistance(playerNextLoc);
        return da != db ? da < db : a->Loc().Row > b->Loc().Row;
    });
    _cmap.Occupy(playerNextLoc, sys.Player());
    _actDecided.assign(enemies.size(), false);
    for (std::size_t i = 0; i < enemies.size(); i++) {
        auto& enemy = *enemies[i];
        _actDecided[i] = enemy.ActCount < 1 || enemy.Hp() < 1 || enemy.IsStatusSleepFamily();
        _cmap.Occupy(enemy.Loc(), enemy);
    }
    // A blocked enemy is tried again in the next pass: its blocker may have moved.
    for (bool isAnySettled = true; isAnySettled;) {
        isAnySettled = false;
        for (std::size_t i = 0; i < enemies.size(); i++) {
            if (_actDecided[i] || !Logic_Decide({*enemies[i], enemies[i]->Loc()})) continue;
            _actDecided[i] = isAnySettled = true;
            if (enemies[i]->ActCount > 1) PlanSecondAct(*enemies[i]);
        }
    }
    return _acts;
}

// Two steps become one walk. An act on the spot that is followed by a walk is dropped.
void Strategy::PlanSecondAct(Enemy& enemy) {
    const std::size_t first = _acts.size() - 1;
    const bool isFirstMove = _acts[first]->Kind == ActKind::Move;
    const Loc from = isFirstMove ? static_cast<ActWalk&>(*_acts[first]).NextLoc() : enemy.Loc();
    if (!Logic_Decide({enemy, from}) || _acts.back()->Kind != ActKind::Move) return;
    if (isFirstMove) {
        const Loc to = static_cast<ActWalk&>(*_acts.back()).NextLoc();
        _acts.resize(first);
        _acts.push_back(std::make_unique<ActEnemyMove>(enemy, std::initializer_list<Loc>{from, to}, _playerNextLoc));
    } else if (!dynamic_cast<ActEnemySkillAttack*>(_acts[first].get())) {
        _acts.erase(_acts.begin() + std::ptrdiff_t(first));
        enemy.ConsumeActCount(1);
    }
}

bool Strategy::Logic_Decide(Plan p) {
    using enum StrategyType;
    const auto type = p.enemy.StrategyType;
    const bool isNeighbor = p.loc.IsNeighbor(_playerNextLoc);
    if (type == Npc) return (!isNeighbor && Logic_MoveDefault(p)) || Stay(p);
    if (type == Blocker) return Logic_Blocker(p);
    if (p.enemy.IsStatus(StatusType::Confusion)) return Logic_Confusion(p);
    if (p.enemy.IsBlindness()) return Logic_Blindness(p);
    if (type == Runaway || type == RunawayDoubleSpeed) return Logic_Runaway(p);
    if (type == NaiveRunaway && !p.enemy.IsStatus(StatusType::Seal)) return Logic_NaiveRunaway(p);
    if (type == BreadPursuer && Logic_BreadPursuer(p)) return true;
    if (!IsStealth() && Logic_SkillAttack(p)) return true;
    for (const auto boss :
         {DevilOrDevilDragon, DivisionByPhysicalDamage, DivisionByPhysicalDamageCrown, BossKnight, AttributeChanger})
        if (type == boss) return Logic_Boss(p);
    if (!IsStealth() && isNeighbor && TryDirectAttack(p, p.loc.Toward(_playerNextLoc))) return true;
    if (type == ArrowAttack && Logic_ShootArrowAttack(p)) return true;
    if (type == MoveRandom && Logic_MoveRandom(p)) return true;
    return Logic_MoveDefault(p);
}

bool Strategy::IsStealth() const {
    return _sys->Player().IsStatus(StatusType::Stealth);
}
bool Strategy::IsPlayerSeen(Plan p) const {
    return !IsStealth() && p.enemy.InSight(_playerNextLoc);
}

}  // namespace pelmora
