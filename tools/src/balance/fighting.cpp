/*
 * Decides how the sensible player deals with enemies. The helpers turn a fight into numbers: blows
 * needed, damage to expect in a turn, and HP lost until all are beaten. Survive, FallBack,
 * UseTrick, Strike and MeetEnemies weigh these against the player's HP and return a command, or an
 * empty one when they have nothing to propose. They also share counters in the floor's notes:
 * FallBack sets the ambush turns that MeetEnemies uses up, and Strike clears the waiting that
 * MeetEnemies counts. Asking for a command can therefore change later answers.
 */
#include "dungeon/actors/acts/act_enemy_attack.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/skills/damage_calculator.h"
#include "item_uses.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "savedata/player_act_type.h"
#include "sensible_player.h"

namespace pelmora::balance {

namespace {

// ── what a fight will cost, as a player estimates it from the blows that it has seen

struct LowestDraw final : RandomBase {
    // The same draw every time keeps the estimates repeatable and leaves the game's own random
    // numbers untouched.
    uint32_t NextUInt() override { return 0; }
};

int32_t LeastDamageTo(const Enemy& enemy, const Player& self) {
    LowestDraw draw;
    return DamageCalculator::CapOnMetal(enemy, DamageCalculator::CalcEnemyDamage(self, enemy, false, 1, draw));
}
int32_t BlowsToBeat(const Enemy& enemy, const Player& self) {
    // A division rounded up: 10 HP at 4 a blow gives 9 / 4 + 1 = 3. It needs a least damage of 1
    // or more.
    return (enemy.Hp() - 1) / LeastDamageTo(enemy, self) + 1;
}

// Zero stands for no hurting skill, and both IsRanged and the damage estimates rely on that. The
// ice changer is asked first, because its value comes from its strategy and not from the skill.
int32_t SkillDamage(const Enemy& enemy) {
    using enum SkillType;
    constexpr SkillType kHurting[] = {FireBreath,           BossSkillAttack,  BossDragonBeam,
                                      BabyDragonFireBreath, BlockerAttack,    ShamanAttack,
                                      KingSlimeSkill,       MotherSlimeSkill, ReflectorIceAttack};
    if (enemy.IsIceChanger()) return enemy.GetStrategyRestValue(3);
    return std::ranges::count(kHurting, enemy.Skill.SkillId()) ? enemy.Skill.GetValue(1) : 0;
}
bool IsRanged(const Enemy& enemy) {
    return enemy.StrategyType == StrategyType::ArrowAttack || SkillDamage(enemy) > 0;
}
bool IsFleeing(const Enemy& enemy) {
    using enum StrategyType;
    return enemy.StrategyType == Runaway || enemy.StrategyType == RunawayDoubleSpeed ||
           enemy.StrategyType == NaiveRunaway;
}
// Enemies that sleep, flee, or are confused or blind do not count, which keeps them out of every
// list made by ThreatsWithin.
bool IsThreat(const Enemy& enemy) {
    return !IsFleeing(enemy) && !enemy.IsStatusSleepFamily() &&
           !enemy.IsStatusAny(StatusType::Confusion, StatusType::Blindness);
}

// In one turn.
int32_t UsualDamageFrom(const Enemy& enemy, const Player& self) {
    if (self.IsStatus(StatusType::Invincible) || IsFleeing(enemy)) return 0;
    LowestDraw draw;
    // An attack motion with a second hit frame strikes twice in one turn, so its damage counts
    // double.
    const int32_t blows = FindEnemyBlow(enemy.Master().AttackMotionId).SecondHitFrame ? 2 : 1;
    const int32_t damage = blows * DamageCalculator::CalcEnemyAttackDamage(enemy, self, draw);
    // An enemy whose skill does no direct damage gets 0 percent here, so its ordinary blow counts
    // in full.
    const int32_t skillPercent = SkillDamage(enemy) ? enemy.Master().SkillInvokeProbability : 0;
    // The average of blow and skill, weighted by chance and rounded up. A blow of 7 and a skill of
    // 20 at 25 percent give (525 + 500 + 99) / 100 = 11.
    return (damage * (100 - skillPercent) + SkillDamage(enemy) * skillPercent + 99) / 100;
}
int32_t WorstDamageFrom(const Enemy& enemy, const Player& self) {
    if (self.IsStatus(StatusType::Invincible)) return 0;
    const bool actsTwice = enemy.IsStatus(StatusType::DoubleSpeed) || self.IsStatus(StatusType::HalfSpeed);
    // The usual damage rests on the lowest draw, hence the extra third and one more. A usual 12
    // becomes 17, a skill of 20 outweighs that, and acting twice makes it 40.
    return (actsTwice ? 2 : 1) * std::max(UsualDamageFrom(enemy, self) * 4 / 3 + 1, SkillDamage(enemy));
}

std::vector<const Enemy*> ThreatsWithin(const Sight& sight, int32_t cells) {
    auto threats = sight.Enemies();
    std::erase_if(threats, [&](const Enemy* enemy) {
        return !IsThreat(*enemy) || enemy->ChebyshevDistance(sight.Self().Loc()) > cells;
    });
    return threats;
}
// The HP that it loses if they all strike until it has beaten them one after the other.
int32_t CostOfFight(const std::vector<const Enemy*>& enemies, const Player& self) {
    // The blow that beats an enemy comes before its answer, hence one turn less. Enemies that need
    // 2 and 3 blows and deal 5 and 4 cost 1 * 5 + 4 * 4 = 21. The later ones strike all the while,
    // so the order of the list changes the sum.
    int32_t turns = 0, cost = 0;
    for (const auto* enemy : enemies) {
        turns += BlowsToBeat(*enemy, self);
        cost += (turns - 1) * UsualDamageFrom(*enemy, self);
    }
    return cost;
}

PlayerActRecord UseFacing(const DungeonItem& item, Dir dir) {
    return {PlayerActType::UseOwnItem, dir, item.Id};
}
// Wands are used in the given direction, and everything else is thrown.
PlayerActRecord AimAt(const DungeonItem& item, Dir dir) {
    return {item.IsWand() ? PlayerActType::UseOwnItem : PlayerActType::ThrowOwnItem2, dir, item.Id};
}

// Whether the item does more to that enemy than a blow would.
bool IsWorthAiming(const DungeonItem& item, const Enemy& enemy, const Player& self) {
    if (item.IsWand() && enemy.HasAbility(AbilityType::MagicReflection)) return false;
    // Guard values add up, and from 100 on the effect is taken as certain to fail.
    const auto isGuarded = [&](AbilityType guard) { return enemy.GetAbilitySumValue(guard) >= 100; };
    const int32_t blow = LeastDamageTo(enemy, self);
    switch (item.Skill().SkillId()) {
        case SkillType::HalveHp:
            // Half of more than three blows' HP is more than one blow takes off, so the turn is
            // not wasted. With blows of 10 it takes at least 31 HP.
            return !isGuarded(AbilityType::NoEffectHalveHp) && enemy.Hp() > 3 * blow;
        case SkillType::SwapHp:
            return !isGuarded(AbilityType::NoEffectSwapHp) && enemy.Hp() > 2 * self.Hp();
        case SkillType::IceRod:
        case SkillType::FrontLineDamage:
            return item.Skill().GetValue(0) > blow;
        case SkillType::Warp:
            return !enemy.IsBoss();
        case SkillType::EnemyTransformation:
        case SkillType::RouletteEnemyTransformation:  // a last resort: it may become something worse
            return !enemy.IsBoss() && self.Hp() <= WorstDamageFrom(enemy, self);
        default:
            // The remaining items count by the status they inflict, which is worth nothing on an
            // enemy that already has it or is fully guarded against it.
            const auto guard = ToGuardAbilityType(UseOf(item).Status);
            return !enemy.IsStatus(UseOf(item).Status) && !(guard && isGuarded(*guard));
    }
}

// The best item against these enemies, the first of which is the worst.
Command FindTrick(const Sight& sight, const std::vector<const Enemy*>& enemies) {
    const auto& self = sight.Self();
    // The list must not be empty. Both callers make sure of that before they ask.
    const auto& enemy = *enemies.front();
    const auto line = sight.LineOfFire(enemy), beside = sight.StrikeDir(enemy, self.Loc());
    Command best;
    // Only a sum above zero can win, so a malus can rule an item out altogether. Between equals
    // the one considered first stays.
    int32_t bestWorth = 0;
    const auto consider = [&](const DungeonItem& item, PlayerActRecord command, int32_t bonus) {
        if (UseOf(item).Worth + bonus > bestWorth) best = command, bestWorth = UseOf(item).Worth + bonus;
    };
    // An item for the whole room needs several enemies, or a single one beside the player if it
    // inflicts a status. Worth 50 counts as 90 against three enemies but as 30 against two or one.
    for (const auto* item : CollectItems(self, Use::Room))
        if ((enemies.size() > 1 || (beside && UseOf(*item).Status != StatusType::None)) &&
            IsWorthAiming(*item, enemy, self))
            consider(*item, UseFacing(*item, self.Dir), enemies.size() > 2 ? 40 : -20);
    for (const auto* item : CollectItems(self, Use::Aim))
        if (line && IsWorthAiming(*item, enemy, self)) consider(*item, AimAt(*item, *line), 0);
    for (const auto* item : CollectItems(self, Use::Blow))
        if (beside && IsWorthAiming(*item, enemy, self)) consider(*item, UseFacing(*item, *beside), 0);
    for (const auto* item : CollectItems(self, Use::Bless))  // kept for the boss while there is something else
        if (!self.IsStatus(UseOf(*item).Status)) consider(*item, UseFacing(*item, self.Dir), enemy.IsBoss() ? 0 : -50);
    return best;
}

}  // namespace

// Acts only when the HP might not outlast the next turn. The remedies stand in order of
// preference: stairs next to the player, a full heal, the last blow, flight, a heal that is just
// enough, a trick, and finally leaving the dungeon.
Command SensiblePlayer::Survive() {
    const auto& self = _sight.Self();
    auto threats = ThreatsWithin(_sight, 5);
    // Of the enemies nearby only those remain that could hit now, from afar or from a cell beside
    // the player.
    std::erase_if(threats, [&](const Enemy* e) { return !IsRanged(*e) && !_sight.StrikeDir(*e, self.Loc()); });
    int32_t worst = 0;
    for (const auto* enemy : threats) worst += WorstDamageFrom(*enemy, self);
    if (threats.empty() && (_sight.Enemies().empty() || self.Satiety() == 0))
        worst = _sight.SteadyLoss() * 2;  // to hunger or to something unseen
    if (self.Hp() > worst) return {};

    const auto stairs = _sight.Stairs();
    // Being a neighbour is not enough, since the direct step may be barred. Only a way of length 1
    // proves that the stairs are reached in this turn.
    if (stairs && stairs->IsNeighbor(self.Loc()) && !_sight.EnemyAt(*stairs))
        if (const auto way = _sight.FindWay([&](Loc loc) { return loc == stairs; }); way && way->Length == 1)
            return Follow(way);
    const auto heals = CollectItems(self, Use::Heal);
    const auto gain = [&](const DungeonItem* item) {
        // Healing beyond the maximum is lost, so an item for 100 counts as 30 when only 30 HP are
        // missing.
        return std::min(item->Skill().GetValue(0), self.MaxHp() - self.Hp());
    };
    const auto* heal = heals.empty() ? nullptr : std::ranges::max(heals, {}, gain);
    // This heal makes up for the worst that the turn can bring. The weaker one further down only
    // keeps the player alive through it, so it waits until a finishing blow and flight have been
    // ruled out.
    if (heal && gain(heal) >= worst) return UseFacing(*heal, self.Dir);
    if (threats.size() == 1 && BlowsToBeat(*threats[0], self) == 1 && _sight.StrikeDir(*threats[0], self.Loc()))
        return Strike();
    if (const auto* item = FindItem(self, Use::Flee); item && std::ranges::none_of(threats, &Enemy::IsBoss))
        return UseFacing(*item, self.Dir);
    if (heal && self.Hp() + gain(heal) > worst) return UseFacing(*heal, self.Dir);
    if (const auto trick = threats.empty() ? std::nullopt : FindTrick(_sight, threats)) return trick;
    // With a revival or a continue left, a fall does not end the run, so the item for leaving is
    // saved.
    const bool getsUpAgain =
        self.FindItem(SkillType::Revive, true) || self.ContinueCount < _sight.Dungeon().Master.MaxContinueCount();
    const auto* wayOut = getsUpAgain || !_person.UsesTakeaway ? nullptr : FindItem(self, Use::Leave);
    return wayOut ? Command(UseFacing(*wayOut, self.Dir)) : std::nullopt;
}

Command SensiblePlayer::FallBack() {
    const auto& self = _sight.Self();
    // The limit of 40 retreats a floor keeps the player from going back and forth without end.
    if (!_sight.IsInRoom() || _floor.Retreats > 40 || self.IsStatusAny(StatusType::Confusion, StatusType::Shadowbind))
        return {};
    const auto threats = ThreatsWithin(_sight, 6);
    // Falling back needs at least two threats and a cost of a third of the HP or more: at a cost
    // of 20 it happens with 60 HP but not with 61.
    if (threats.size() < 2 || CostOfFight(threats, self) * 3 < self.Hp()) return {};
    const auto way = _sight.FindWay([&](Loc loc) { return _sight.IsPassage(loc); }, 6, true);
    if (!way) return {};
    const Loc next = self.Loc().Forward(way->FirstStep);
    const auto isStriking = [&](const Enemy* enemy) { return _sight.StrikeDir(*enemy, next).has_value(); };
    // The first step must not lead into blows. One striking enemy is accepted if the passage is at
    // most two steps away, otherwise none.
    if (std::ranges::count_if(threats, isStriking) > (way->Length <= 2 ? 1 : 0)) return {};
    _floor.Retreats++;
    _floor.AmbushTurns = 8;
    return Follow(way);
}

Command SensiblePlayer::UseTrick() {
    const auto& self = _sight.Self();
    auto threats = ThreatsWithin(_sight, 2);
    if (threats.empty()) return {};
    const int32_t cost = CostOfFight(threats, self);
    // Sorted only after the cost was taken, because that sum depends on the order. The costliest
    // enemy now stands first, where FindTrick looks.
    std::ranges::stable_sort(threats, std::greater(), [&](const Enemy* enemy) { return CostOfFight({enemy}, self); });
    // Tricks are for fights that cost more than 80 percent of the HP: with 50 HP, from 41 on. In
    // such a fight no unknown wand is tried, even if no trick is found.
    if (cost * 10 > self.Hp() * 8) return FindTrick(_sight, threats);

    // An easy fight is the time to learn what a wand does.
    const auto line = _sight.LineOfFire(*threats[0]);
    if (!line || cost * 4 > self.Hp() || threats[0]->HasAbility(AbilityType::MagicReflection)) return {};
    for (const auto* item : CollectItems(self, Use::Unknown))
        if (item->IsWand()) return AimAt(*item, *line);
    return {};
}

Command SensiblePlayer::Strike() {
    const auto& self = _sight.Self();
    const Enemy* target = nullptr;
    float highest = 0;
    for (const auto* enemy : _sight.Enemies()) {
        if (!_sight.StrikeDir(*enemy, self.Loc())) continue;
        // A sleeper is left alone if the fight would cost more than half the HP or if threats are
        // close.
        const bool isLeftAsleep = enemy->IsStatusAny(StatusType::LightSleep, StatusType::Sleep) &&
                                  (CostOfFight({enemy}, self) * 2 > self.Hp() || !ThreatsWithin(_sight, 3).empty());
        // Damage prevented per blow spent. A threat of 6 beaten in 2 blows scores 61 / 2 = 30.5
        // and goes before one of 10 that takes 5, with 101 / 5 = 20.2. Harmless enemies score at
        // most 1.
        const float urgency =
            float(IsThreat(*enemy) ? 10 * UsualDamageFrom(*enemy, self) + 1 : 1) / float(BlowsToBeat(*enemy, self));
        if (!isLeftAsleep && urgency > highest) target = enemy, highest = urgency;
    }
    if (!target) return {};
    _floor.WaitedTurns = 0;
    return PlayerActRecord{PlayerActType::Attack, *_sight.StrikeDir(*target, self.Loc())};
}

Command SensiblePlayer::MeetEnemies() {
    const auto& self = _sight.Self();
    // The ambush is over as soon as the player stands in a room or has lost HP.
    if (_sight.IsInRoom() || _sight.LostHp() > 0) _floor.AmbushTurns = 0;
    if (_floor.AmbushTurns > 0) return _floor.AmbushTurns--, Wait();
    const bool canWalk = !self.IsStatusAny(StatusType::Confusion, StatusType::Shadowbind);
    for (const auto* enemy : _sight.Enemies()) {
        const bool isCheap = CostOfFight({enemy}, self) * 3 < self.Hp();
        if (enemy->IsStatusAny(StatusType::LightSleep, StatusType::Sleep) && !isCheap && !enemy->IsBoss()) continue;
        // Arrows are not spent on an enemy that one blow would beat, unless its body is metal.
        // This comes before the check for fleeing ones, so those are shot at but not chased.
        if (const auto line = _sight.LineOfFire(*enemy); line && self.EquippedArrow)
            if (enemy->IsMetalBody() || BlowsToBeat(*enemy, self) > 1)
                return PlayerActRecord{PlayerActType::ShootArrow, *line, self.EquippedArrow->Id,
                                       int32_t(ShootArrowCauseType::Equipped)};
        if (IsFleeing(*enemy)) continue;
        // Whoever steps up to the other is struck first.
        const bool isComing = IsThreat(*enemy) && !IsRanged(*enemy);
        // The counter rises only while such an enemy is within two cells, and after three waits
        // the player stops waiting until Strike sets it back.
        if (isComing && enemy->ChebyshevDistance(self.Loc()) <= 2 && _floor.WaitedTurns++ < 3) return Wait();
        if (!canWalk || (isComing && !enemy->IsBoss())) continue;
        // Harmless enemies are no longer sought out once the floor is explored or 600 turns have
        // passed on it.
        if (!enemy->IsBoss() && (_floor.IsExplored || _sight.Dungeon().FloorTurnCount > 600) && !IsThreat(*enemy))
            continue;
        const auto isBeside = [&](Loc loc) {
            // A harmless enemy is approached only by way of cells outside the passages, while a
            // threat may be met anywhere.
            return _sight.StrikeDir(*enemy, loc) && (IsThreat(*enemy) || !_sight.IsPassage(loc));
        };
        if (const auto way = _sight.FindWay(isBeside, enemy->IsBoss() ? Sight::kAnyLength : 8, !enemy->IsBoss()))
            return Follow(way);
    }
    return {};
}

}  // namespace pelmora::balance
