#include "dungeon/actors/acts/act_trap.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/skills/attacks.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/blows.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// ── somebody is sent flying over the floor, up to a wall or into others
// Values of every thrust: how far; the damage to those others

struct Landing {
    Loc Cell;
    bool IsWallCollided = false;
    std::vector<CharacterBase*> Involved;  // whom it struck
    bool IsCollided() const { return IsWallCollided || !Involved.empty(); }
};
Landing FindLanding(const CharacterBase& flying, Dir dir, int32_t range) {
    Landing landing{flying.Loc()};
    for (; range > 0; range--) {
        const Loc next = landing.Cell.Forward(dir);
        const auto body = next.Quad();
        for (const Loc cell : std::span(body).first(flying.IsQuad() ? 4 : 1)) {
            landing.IsWallCollided |= flying.Sys.Floor().IsWallCell(cell);
            auto* other = FindEnemy(cell, flying.Sys);
            if (other && other != &flying && std::ranges::find(landing.Involved, other) == landing.Involved.end())
                landing.Involved.push_back(other);
        }
        if (landing.IsCollided()) break;
        landing.Cell = next;
    }
    return landing;
}
int32_t CalcInvolvedDamage(const SkillBase& skill, const CharacterBase& involved) {
    return involved.IsMetalBody() ? 1 : skill.GetValue(1);
}

// A collision can be seen: the body goes half a cell too far and springs back.
Routine Fly(CharacterBase& who, Dir dir, Landing landing, float pause) {
    constexpr float kBump = 0.55f * Config::ActualMapChipSize;
    const Vec3 src = who.Loc().ToPosition();
    Vec3 dst = landing.Cell.ToPosition();
    if (landing.IsCollided()) dst = dst + Vec3(kBump * float(Delta(dir).Col), -kBump * float(Delta(dir).Row));
    const float z = who.Position().z, duration = (Vec2(dst) - Vec2(src)).Length() / Config::ShootSpeed;

    who.PlayDamage();
    for (float elapsed = 0; elapsed < duration; co_await NextFrame()) {
        elapsed += 1.f / kTicksPerSecond;
        who.SetPosition(Lerp(src, dst, elapsed / duration, z));
        if (auto* player = who.AsPlayer()) {
            player->SyncCameraPosition();
            UpdatePassageSpotlightPosition(player->Position(), who.Sys);
        }
    }
    co_await Seconds(pause);
    who.UpdateLoc(landing.Cell);
    who.PlayIdle();
}

// ── the player's crystal. A third value: the damage of the blow in percent

Routine DamageInvolved(Player& player, CharacterBase& involved, int32_t damage, MainSystem& sys) {
    sys.Msg().Damage(involved, damage);
    co_await Proc::DirectDamage(player, involved, damage, false, CauseType::PlayerDirectAttack, sys);
}
Routine SendFlying(const SkillBase& skill, Player& player, Enemy& target, MainSystem& sys) {
    const auto landing = FindLanding(target, player.Dir, skill.GetValue(0));
    co_await Fly(target, player.Toward(target), landing, 0.1f);

    std::vector<Routine> all;
    all.push_back(ProcPlayerDirectAttack::Run(
        player, target, {.IsAlwaysHit = true, .DamageFactor = float(skill.GetValue(2)) / 100, .HasAnimation = false},
        sys));
    for (auto* involved : landing.Involved)
        all.push_back(DamageInvolved(player, *involved, CalcInvolvedDamage(skill, *involved), sys));
    co_await Parallel(std::move(all));
    UpdateEnemyVisible(sys);  // it may have left the room

    bool isInWater = false;
    ForEachLoc(target, [&](Loc loc) { isInWater |= sys.Floor().IsWaterCell(loc); });
    if (target.Hp() > 0 && isInWater) co_await Warp(target, sys);
    PassiveEnemyActionIf(sys);
}
Routine CrystalThrust(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    auto* target = ProcPlayerDirectAttack::FindTarget(player);
    if (!target) co_return co_await ProcPlayerSwing::Run(player, sys);
    if (!sys.Dungeon().IsPuzzle() && !ProcPlayerDirectAttack::DrawAttackHitProbability(player))
        co_return co_await CharacterUtils::Miss(player, *target);
    sys.Play(SoundEffects::PlayerWeaponSwing);
    co_await CharacterUtils::DirectAttackAnimation(player);
    co_await Parallel(SendFlying(skill, player, *target, sys), CharacterUtils::RestoreWalk(player));
}

// ── an enemy's. Further values: 1 for a fall at the end, and how far things fly then

Routine Damage(const SkillBase& skill, Enemy& enemy, Player& player, int32_t damage, const Landing& landing,
               MainSystem& sys) {
    const DamageCause cause{CauseType::Enemy, enemy.Id()};
    sys.Play(SoundEffects::PlayerDamage);
    std::vector<Routine> all;
    const auto hurt = [&](CharacterBase& target, int32_t amount) {
        sys.Msg().Damage(target, amount);
        all.push_back(Proc::Damage(nullptr, target, amount, {cause}, sys));
    };
    hurt(player, damage);
    for (auto* involved : landing.Involved) hurt(*involved, CalcInvolvedDamage(skill, *involved));
    return Parallel(std::move(all));
}
// Towards the enemy after a wall, else on in the way of the flight.
Routine Trip(const SkillBase& skill, Enemy& enemy, Player& player, bool isWallCollided, MainSystem& sys) {
    const SkillBase trip(SkillType::Trip, {std::max(1, skill.GetValue(3))}, skill.Owner);
    if (!isWallCollided) player.Dir = Opposite(player.Dir);
    co_await trip.Use(player, sys);
    player.TurnAround(enemy);
    player.PlayWalk();
}
Routine StartThrust(const SkillBase& skill, Enemy& enemy, Player& player, MainSystem& sys) {
    const auto* room = sys.Floor().FindRoom(player.Loc());
    player.TurnAround(enemy);
    const auto landing = FindLanding(player, Opposite(player.Dir), skill.GetValue(0));
    co_await Fly(player, enemy.Toward(player), landing, 0.06f);
    OnPlayerCarried(room, sys);

    const int32_t damage = DamageCalculator::CalcEnemyAttackDamage(enemy, player, sys.Random());
    co_await Damage(skill, enemy, player, damage, landing, sys);
    if (player.Hp() < 1) co_return;
    if (skill.GetValue(2) == 1) co_await Trip(skill, enemy, player, landing.IsWallCollided, sys);
    co_await Proc::ReflectDirectDamageIf(enemy, player, {damage}, sys);
    if (auto trap = FindFieldTrap(landing.Cell, sys))
        sys.AddAct(std::make_unique<ActPlayerFireTrap>(player, std::move(trap), false));
    PassiveEnemyActionIf(sys);
}
Routine Thrust(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    auto* player = target.AsPlayer();
    if (!player) co_return;
    sender.TurnAround(target);
    if (sender.IsKingSlime())
        co_return co_await ProcEnemyBodyAttack::Run(sender, target, StartThrust(skill, sender, *player, sys), sys);
    sys.Play(SoundEffects::EnemyAttackSwing);
    co_await (sender.IsGeneralKnight() ? CharacterUtils::SkillAttackAnimation(sender, target)
                                       : CharacterUtils::DirectAttackAnimation(sender, target));
    co_await Parallel(StartThrust(skill, sender, *player, sys), CharacterUtils::RestoreWalk(sender));
}

constexpr SkillKind kThrustSkillKinds[] = {
    {.Id = SkillType::CrystalThrust, .Use = CrystalThrust},
    {.Id = SkillType::Thrust, .Apply = Thrust},
};

}  // namespace

const std::span<const SkillKind> kThrustSkills = kThrustSkillKinds;

}  // namespace pelmora
