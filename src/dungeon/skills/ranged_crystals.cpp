#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/attacks.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/skills/effect_ball.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_anim.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

constexpr std::array<Dir, 3> Fan(Dir front) {
    return {DiagonallyLeft(front), front, DiagonallyRight(front)};
}

// ── arrows. Values: their strength

Routine HitOrMiss(const SkillBase& skill, Player& player, Enemy& target, MainSystem& sys) {
    if (sys.IsFire(sys.DungeonSettingMaster().PlayerArrowHitProbability)) {
        const int32_t damage =
            DamageCalculator::CalcEnemyCrystalArrowDamage(player, skill.GetValue(0), target, sys.Random());
        sys.PlaySeDamage(target, false);
        co_await skill.DamageInternal(target, damage, player, sys);
    } else {
        sys.Play(SoundEffects::PlayerArrowMiss);
        co_await EffectAnim::PopupMiss(target);
    }
}
constexpr int32_t kCrystalArrow = 4;

Routine ShootSingle(const SkillBase& skill, Player& player, Dir dir, Loc destination, Enemy* target, MainSystem& sys) {
    co_await ProcPlayerShoot::ShootArrowAnimation(player, destination, target, dir, kCrystalArrow, sys);
    if (target) co_await HitOrMiss(skill, player, *target, sys);
}
Routine Shoot3(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    sys.Play(SoundEffects::PlayerShotArrow);
    std::vector<Routine> arrows;
    const CharacterBase* last = nullptr;  // a large one is hit once
    for (const Dir dir : Fan(player.Dir)) {
        const auto front = FindFrontEnemy(player.Loc(), dir, INT32_MAX, sys);
        auto* target = front.Target && front.Target != last ? front.Target->AsEnemy() : nullptr;
        last = front.Target;
        arrows.push_back(ShootSingle(skill, player, dir, front.DestinationLoc, target, sys));
    }
    co_await Parallel(std::move(arrows));
    player.PlayWalk();
}

// Through everybody and every wall.
Routine ThroughShoot3(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    sys.Play(SoundEffects::PlayerShotArrow);
    std::vector<Routine> arrows;
    EnemyList targets;
    for (const Dir dir : {player.Dir, DiagonallyRight(player.Dir), DiagonallyLeft(player.Dir)}) {
        const Loc end = player.Loc().Forward(dir, 100);
        arrows.push_back(ProcPlayerShoot::ShootArrowAnimation(player, end, false, dir, kCrystalArrow, sys));
        std::ranges::copy(CollectFrontEnemyThroughToEdge(player.Loc(), dir, sys), std::back_inserter(targets));
    }
    co_await Parallel(std::move(arrows));
    player.PlayWalk();
    targets = Distinct(targets);
    std::ranges::stable_sort(targets, {}, [&](const Enemy* e) { return player.Loc().SquareDistance(e->Loc()); });
    for (auto* target : targets) co_await HitOrMiss(skill, player, *target, sys);
}

// ── fire, ice and other forces. Values: the least and the greatest damage, drawn before the impact

Routine ThrowBall(const EffectBall& ball, const SkillBase& skill, Player& player, Dir dir, int32_t damage,
                  MainSystem& sys) {
    if (auto* target = co_await ProcEffectball::Shoot(ball, player, dir, sys))
        co_await ProcEffectball::Hit(ball, skill, player, *target, damage, sys);
}
Routine IceFront(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    return ThrowBall(kIceball, skill, player, player.Dir, skill.DrawDamage(sys), sys);
}
Routine FireballFront3(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    std::vector<Routine> balls;
    std::vector<const CharacterBase*> targets;
    for (const Dir dir : Fan(player.Dir)) {
        const auto* target = FindFrontEnemy(player.Loc(), dir, INT32_MAX, sys).Target;
        if (target && std::ranges::find(targets, target) != targets.end()) continue;
        targets.push_back(target);
        balls.push_back(ThrowBall(kFireball, skill, player, dir, skill.DrawDamage(sys), sys));
    }
    co_await Parallel(std::move(balls));
    player.PlayWalk();
}
Routine FireballThrough(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    co_await ProcEffectball::ShootThroughAnimation(kFireball, player, sys);
    for (auto* target : CollectFrontEnemyThroughToWall(player.Loc(), player.Dir, sys)) {
        const int32_t damage = skill.DrawDamage(sys);
        co_await ProcEffectball::Hit(kFireball, skill, player, *target, damage, sys);
    }
}

Routine Bolt(const SkillBase& skill, CharacterBase& sender, Enemy* target, int32_t damage, Loc loc, float z,
             float delay, MainSystem& sys) {
    co_await Seconds(delay);
    co_await EffectSprite::Play(Effect::Lightning, target ? target->ActualPosition() : loc.ToPosition(), sys, z);
    if (target) co_await skill.DamageInternal(*target, damage, sender, sys);
}
Routine LightningRange(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::EffectLightning);
    std::vector<Loc> cells;
    for (int row = -2; row <= 2; row++)
        for (int col = 2; col >= -2; col--)
            if (const Loc loc = sender.Loc() + Loc{row, col}; loc != sender.Loc() && !sys.Floor().IsWallCell(loc))
                cells.push_back(loc);
    std::vector<Routine> bolts;
    EnemyList struck;
    float z = float(cells.size()) * 0.00001f;
    // The order of deaths decides the order of the drops' draws, so a replay needs the same delays.
    VisualRandom delays(uint32_t(sys.Dungeon().DungeonTurnCount));
    for (const Loc loc : cells) {
        auto* target = FindEnemy(loc, sys);
        if (!target || std::ranges::find(struck, target) == struck.end()) {
            const int32_t damage = target ? skill.DrawDamage(sys) : 0;
            if (target) struck.push_back(target);
            bolts.push_back(Bolt(skill, sender, target, damage, loc, z, delays.Range(0.f, 0.3f), sys));
        }
        z -= 0.00001f;
    }
    co_await Parallel(std::move(bolts));
    co_await WaitForMessages(sys);
}

Routine AroundDamage(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    std::vector<Routine> all;
    for (auto* enemy : SortedByRow(CollectNeighborEnemies(sender.Loc(), sys)))
        all.push_back(WeighDown(*enemy, 0.6f, skill.DamageInternal(*enemy, skill.DrawDamage(sys), sender, sys), sys));
    if (all.empty()) co_return;
    co_await Parallel(std::move(all));
    co_await WaitForMessages(sys);
}

constexpr SkillKind kRangedCrystalKinds[] = {
    {.Id = SkillType::CrystalShoot3, .Use = Shoot3},
    {.Id = SkillType::CrystalThroughShoot3, .Use = ThroughShoot3},
    {.Id = SkillType::CrystalIceFront, .Use = IceFront, .DamageAttributes = SkillDamageAttribute::Ice},
    {.Id = SkillType::CrystalFireballFront3, .Use = FireballFront3, .DamageAttributes = SkillDamageAttribute::Fire},
    {.Id = SkillType::CrystalFireballThrough, .Use = FireballThrough, .DamageAttributes = SkillDamageAttribute::Fire},
    {.Id = SkillType::CrystalLightningRange, .Use = LightningRange, .DamageAttributes = SkillDamageAttribute::Thunder},
    {.Id = SkillType::CrystalAroundDamage,
     .Use = AroundDamage,
     .DamageAttributes = SkillDamageAttribute::MetalBodyDefenseBreak},
};

}  // namespace

const std::span<const SkillKind> kRangedCrystals = kRangedCrystalKinds;

}  // namespace pelmora
