#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"

namespace pelmora {

bool Strategy::IsMatchSkillCondition_CanDirectAttack(Plan p) const {
    const auto& floor = _sys->Floor();
    if (!p.enemy.IsQuad())
        return p.loc.IsNeighbor(_playerNextLoc) && floor.CanDirectAttack(p.loc, p.loc.Toward(_playerNextLoc));
    return std::ranges::any_of(p.loc.Quad(), [&](Loc own) { return floor.CanAdvance(_playerNextLoc, own, true); });
}

bool Strategy::IsMatchSkillCondition(Plan p) const {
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

bool Strategy::ShouldInvokeSkillAttack(Plan p) const {
    return IsMatchSkillCondition(p) && _sys->IsFire(p.enemy.Master().SkillInvokeProbability);
}
bool Strategy::UseSkill(Plan p, CharacterBase& target, std::optional<Loc> targetLoc, std::optional<SkillBase> skill) {
    _acts.push_back(std::make_unique<ActEnemySkillAttack>(p.enemy, target, targetLoc, std::move(skill)));
    return true;
}

bool Strategy::Logic_SkillAttack(Plan p) {
    const auto& skill = p.enemy.Skill;
    auto& player = _sys->Player();
    if (!p.enemy.CanInvokeSkill()) return false;
    if (skill.SkillId() == SkillType::HealEnemy) return Logic_Healer(p);
    if (skill.SkillId() == SkillType::SwordSlimeFusion) return Logic_SkillSwordSlimeFusion(p);
    if (auto counter = FindCounterSkill(p)) return UseSkill(p, player, _playerNextLoc, std::move(counter));
    if ((p.enemy.IsDevil() || p.enemy.IsDevilDragon()) && CheckBuffDeactivation(p)) return true;
    if (!ShouldInvokeSkillAttack(p)) return false;
    const auto isValid = skill.Kind().IsValidApply;
    return (!isValid || isValid(skill, p.enemy, player, _playerNextLoc)) && UseSkill(p, player, _playerNextLoc);
}

// The skill that some enemies use against a hasted or invincible player.
std::optional<SkillBase> Strategy::FindCounterSkill(Plan p) const {
    using enum StatusType;
    const auto& skill = p.enemy.Skill;
    const auto against = [&](StatusType status, SkillType id, std::vector<int32_t> values) -> std::optional<SkillBase> {
        if (!_sys->Player().IsStatus(status) || !IsMatchSkillCondition_CanDirectAttack(p)) return {};
        return SkillBase(id, std::move(values), skill.Owner);
    };
    if (p.enemy.StrategyType == StrategyType::BreadPursuer) {
        const auto condition = p.enemy.Master().SkillConditionType;
        const auto dispel = [&](StatusType status) {
            return against(status, SkillType::BreadPursuerDispelStatus, {int32_t(status)});
        };
        if (condition == SkillConditionType::BreadPursuerAndTargetStatusIsInvincible) return dispel(Invincible);
        if (condition == SkillConditionType::BreadPursuerAndTargetStatusIsDoubleSpeed) return dispel(DoubleSpeed);
    }
    if (p.enemy.StrategyType == StrategyType::DivisionByPhysicalDamageCrown) {
        auto values = skill.Values();  // the first two are its own
        values.erase(values.begin(), values.begin() + std::min<std::ptrdiff_t>(2, std::ssize(values)));
        if (skill.SkillId() == SkillType::MotherSlimeSkill)
            return against(DoubleSpeed, SkillType::PinkQueenSlime, std::move(values));
        if (skill.SkillId() == SkillType::KingSlimeSkill)
            return against(Invincible, SkillType::Thrust, std::move(values));
    }
    return {};
}

// The chance grows with the turns that the player has had positive statuses.
bool Strategy::CheckBuffDeactivation(Plan p) {
    const auto& player = _sys->Player();
    const auto& chances = p.enemy.Master().StrategyRestValues;
    int32_t turns = 0;
    for (const auto type : Status::PositivesInBuffDeactivation())
        if (const auto* one = player.Statuses().TryGetStatusOne(type)) turns = std::max(turns, one->ElapsedTurns);
    const Loc own = player.Loc().NearestLoc(p.loc.Quad());
    if (own.ChebyshevDistance(player.Loc()) >= p.enemy.Master().StrategyValue1 || turns == 0 || chances.empty() ||
        !_sys->IsFire(chances[std::min(std::size_t(turns), chances.size()) - 1]))
        return false;
    _acts.push_back(std::make_unique<ActEnemyBuffDeactivation>(p.enemy));
    return true;
}

// While the player is near, heals the wounded enemy in reach that has the fewest hit points. If the player is sealed,
// it heals the player instead.
bool Strategy::Logic_Healer(Plan p) {
    const auto& floor = _sys->Floor();
    const bool isSealed = _sys->Player().IsStatus(StatusType::Seal);
    const int32_t range = p.enemy.Skill.GetValue(0);
    const auto* room = floor.IsPassageCell(p.loc) ? nullptr : floor.FindRoom(p.loc);
    const bool isNear = !room      ? p.loc.IsNeighbor(_playerNextLoc)
                        : isSealed ? floor.IsSameRoomIncludingOuterEntrance(p.loc, _playerNextLoc) &&
                                         p.loc.ChebyshevDistance(_playerNextLoc) <= range
                                   : floor.IsSameRoom(p.loc, _playerNextLoc);
    if (!isNear) return false;
    if (isSealed) return UseSkill(p, _sys->Player());

    Enemy* weakest = nullptr;
    for (auto* other : _sys->GetEnemies()) {
        const int32_t distance = other->ChebyshevDistance(p.loc);
        const bool isReached =
            room ? room->IsInside(other->Loc()) && distance > 0 && distance <= range : other->IsNeighbor(p.loc);
        if (isReached && !other->IsFullHp() && (!weakest || other->Hp() < weakest->Hp())) weakest = other;
    }
    if (!weakest || !_sys->IsFire(p.enemy.Master().SkillInvokeProbability)) return false;
    return UseSkill(p, *weakest, room && range == 1 ? std::optional(weakest->Loc()) : std::nullopt);
}

// Fuses with an adjacent enemy of a kind that its rest values name.
bool Strategy::Logic_SkillSwordSlimeFusion(Plan p) {
    if (p.loc.ChebyshevDistance(_playerNextLoc) > 3) return false;
    const bool isAttackable = IsMatchSkillCondition_CanDirectAttack(p);
    const auto& partners = p.enemy.Master().StrategyRestValues;
    for (auto* other : _sys->GetEnemies()) {
        const Loc loc = other->NextLoc;
        if (other != &p.enemy && std::ranges::count(partners, other->Id()) > 0 &&
            _sys->Floor().CanAdvance(p.loc, loc, true) && (!isAttackable || loc.IsNeighbor(_playerNextLoc)) &&
            _sys->IsFire(p.enemy.Master().SkillInvokeProbability))
            return UseSkill(p, *other);
    }
    return false;
}

}  // namespace pelmora
