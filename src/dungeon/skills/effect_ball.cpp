#include "dungeon/skills/effect_ball.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/movements.h"
#include "storage/sound_effects.h"

namespace pelmora {

const EffectBall kFireball = {kFireballFlight, SoundEffects::EnemyFireBreath, SoundEffects::EffectFire, Effect::Fire,
                              20};
const EffectBall kIceball = {kIceballFlight, SoundEffects::EffectIceballThrow, SoundEffects::EffectIceballHit,
                             Effect::Ice, 30};

Line ProcEffectball::GetEndPositions(Vec3 src, Vec3 dst, Dir dir) {
    constexpr struct {
        Vec2 Start, End;
    } kOffsets[] = {{{0, 0.8f}, {0, 0}},        {{0.3f, 0.3f}, {0, 0.3f}}, {{0.7f, 0.2f}, {0, 0.2f}},
                    {{0.4f, -0.3f}, {0, 0.1f}}, {{0, -0.4f}, {0, 0}},      {{-0.4f, -0.3f}, {0, 0.1f}},
                    {{-0.7f, 0.2f}, {0, 0.2f}}, {{-0.3f, 0.3f}, {0, 0.3f}}};
    const auto& [start, end] = kOffsets[int(dir)];
    constexpr float a = Config::ActualMapChipSize;
    return {src + Vec3(start.x * a, start.y * a), dst + Vec3(end.x * a, end.y * a)};
}

namespace {

Routine Fly(const EffectBall& ball, Player& player, Vec3 dst, Dir dir, MainSystem& sys) {
    const auto line = ProcEffectball::GetEndPositions(player.Position(), dst, player.Dir);
    return Parallel(player.RestoreWalkAnimation(16),
                    CAction::Fly(ball.Picture, line.Start, ClampInScreen(line.Start, line.End), dir, 0, sys));
}

}  // namespace

RoutineOf<Enemy*> ProcEffectball::Shoot(const EffectBall& ball, Player& player, Dir dir, MainSystem& sys) {
    sys.Play(ball.ThrowSound);
    player.Play(Motion::Throw);
    co_await player.WaitAnimation(7);
    const auto front = FindFrontEnemy(player.Loc(), dir, INT32_MAX, sys);
    const bool isAtTarget = front.Target && !front.Target->IsQuad();
    co_await Fly(ball, player, isAtTarget ? front.Target->Position() : front.DestinationLoc.ToPosition(), dir, sys);
    co_return front.Target ? front.Target->AsEnemy() : nullptr;
}
Routine ProcEffectball::ShootThroughAnimation(const EffectBall& ball, Player& player, MainSystem& sys) {
    player.Play(Motion::Throw);
    co_await player.WaitAnimation(7);
    sys.Play(ball.ThrowSound);
    co_await Fly(ball, player, FindFrontWall(player.Loc(), player.Dir, sys).ToPosition(), player.Dir, sys);
}
Routine ProcEffectball::Hit(const EffectBall& ball, const SkillBase& skill, CharacterBase& sender,
                            CharacterBase& target, std::optional<int32_t> damage, MainSystem& sys) {
    EffectSpriteObject impact(ball.Impact, EffectSprite::GetEffectPosition(target), sys);
    impact.Play("play");
    sys.Play(ball.HitSound);
    co_await impact.WaitAnimation(ball.HitFrame);
    co_await skill.DamageInternal(target, damage ? *damage : skill.DrawDamage(sys), sender, sys);
}

}  // namespace pelmora
