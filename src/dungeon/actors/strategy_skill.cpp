#include "dungeon/actors/act_enemy_skill.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/utils.h"

namespace pelmora {

bool Strategy::IsMatchSkillCondition_CanDirectAttack(Plan p) {
    const auto& floor = _sys->Floor();
    if (!p.enemy.IsQuad())
        return p.loc.IsNeighbor(_playerNextLoc) && floor.CanDirectAttack(p.loc, p.loc.Toward(_playerNextLoc));
    return std::ranges::any_of(p.loc.Quad(), [&](Loc own) { return floor.CanAdvance(_playerNextLoc, own, true); });
}

bool Strategy::IsMatchSkillCondition(Plan p) {
    using enum SkillConditionType;
    const auto& floor = _sys->Floor();
    const int32_t range = p.enemy.Master().SkillConditionValue;
    const auto isNeighbor = [&] { return IsNeighborEnemyTo(p, _playerNextLoc); };
    const auto isInRange = [&] { return floor.IsSameRoomInRange(_playerNextLoc, p.loc, p.enemy.IsQuad(), range); };
    const auto isPlayer = [&](StatusType status) { return _sys->Player().IsStatus(status); };
    switch (p.enemy.Master().SkillConditionType) {
        case None:
            return false;
        case CanDirectAttack:
            return IsMatchSkillCondition_CanDirectAttack(p);
        case Neighbor:
            return isNeighbor();
        case NeighborOrSameRoom:
            return isNeighbor() || floor.IsSameRoom(p.loc, _playerNextLoc);
        case StraightLine:
            return IsOnStraightLine(p, range);
        case Any:
            return true;
        case SameRoomInRange:
            return isInRange();
        case ForSatanDragon:
            return IsStraightLineInRoom(p);
        case NeighborOrSameRoomInRange:
            return isNeighbor() || isInRange();
        case CanDirectAttackAndTargetStatusIsInvincible:
            return isPlayer(StatusType::Invincible) && IsMatchSkillCondition_CanDirectAttack(p);
        case CanDirectAttackAndTargetStatusIsDoubleSpeed:
            return isPlayer(StatusType::DoubleSpeed) && IsMatchSkillCondition_CanDirectAttack(p);
        case BreadPursuerAndTargetStatusIsInvincible:
        case BreadPursuerAndTargetStatusIsDoubleSpeed:
            return p.enemy.IsStatus(StatusType::Awakening) && isInRange();
    }
    return false;
}

bool Strategy::Logic_SkillAttack(Plan p) {
    const auto& skill = p.enemy.Skill;
    if (!p.enemy.CanInvokeSkill() || !IsMatchSkillCondition(p)) return false;
    if (!Utils::IsFire(p.enemy.Master().SkillInvokeProbability, _sys->Random())) return false;
    const auto isValid = skill.Kind().IsValidApply;
    if (isValid && !isValid(skill, p.enemy, _sys->Player(), _playerNextLoc)) return false;
    _acts.push_back(std::make_unique<ActEnemySkillAttack>(p.enemy, _sys->Player(), _playerNextLoc));
    return true;
}

}  // namespace pelmora
