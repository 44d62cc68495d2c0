#include "dungeon/actors/acts/act_item.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/view/blows.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

bool IsReflectMagic(const CharacterBase* target) {
    return target && target->HasAbility(AbilityType::MagicReflection) && !target->IsStatus(StatusType::Seal);
}

// From the player's middle to the tip of the wand.
Vec3 GetWandStarEffectOffset(Dir dir) {
    constexpr Vec2 kOffsets[] = {{7, 17}, {24, 7}, {30, -10}, {16, -26}, {-8, -28}, {-27, -19}, {-32, -6}, {-16, 13}};
    return Vec3(kOffsets[int(dir)]);
}
Vec3 GetEffectHitPosition(const CharacterBase* target, Loc loc) {
    return target && !target->IsQuad() ? target->ActualPosition()
                                       : Vec3(loc.ToPosition()) + Vec3(0, Config::StandOffsetY);
}
// The star flies straight, wherever its target's middle is.
Vec3 CalcStarEnd(Vec3 hit, Vec3 offset, Dir dir) {
    const Loc step = Delta(dir);
    const Vec3 end = hit + offset;
    if (step.Col == 0) return {end.x, hit.y, end.z};
    if (step.Row == 0) return {hit.x, end.y, end.z};
    const float m = std::max(std::abs(offset.x), std::abs(offset.y));
    return {end.x - m * float(step.Col), end.y + m * float(step.Row), end.z};
}

// A spark that the star leaves behind. It drifts the same way and goes out where the star ends.
Routine PlayMovingSubStar(Vec3 position, Vec2 drift, Vec2 end, MainSystem& sys) {
    constexpr int kTicks = 30;
    EffectSpriteObject spark(Effect::ShootingMagic, position, sys, position.z);
    spark.Play("kirakira_2");
    for (int tick = 0; tick < kTicks; tick++) {
        const Vec2 left = end - Vec2(position);
        if (left.x * drift.x + left.y * drift.y <= 0) co_return;
        co_await NextFrame();
        spark.SetPosition(position = position + drift);
    }
}
Routine PlayMovingStarWithSub(Vec3 src, Vec3 dst, float depth, MainSystem& sys) {
    constexpr float kSpeed = Config::Dot2Size(4.8f);  // a tick
    constexpr int kSparkInterval = 6;
    EffectSpriteObject star(Effect::ShootingMagic, src, sys, depth);
    star.Play("play", 0);
    const Vec2 way = Vec2(dst) - Vec2(src);
    const int ticks = int(way.Length() / kSpeed) + 1;
    const Vec2 step = way * (1.f / float(ticks)), across{-step.y / kSpeed, step.x / kSpeed};
    for (int tick = 1; tick <= ticks; tick++) {
        const Vec3 position = Lerp(src, dst, float(tick) / float(ticks), depth);
        star.SetPosition(position);
        if (tick % kSparkInterval == 0) {
            const Vec2 aside = across * Config::Dot2Size(float(sys.TemporaryRandom.Range(0, 11) - 5));
            sys.PlayAside(PlayMovingSubStar(position + Vec3(aside, 0.01f), step * (1.f / 3), dst, sys));
        }
        co_await NextFrame();
    }
}
Routine After(float seconds, Routine then) {
    co_await Seconds(seconds);
    co_await then;
}

}  // namespace

Routine ActPlayerUseWand::RestoreWalk(Vec3 position, bool isFootVisible) {
    while (Player.View().IsAnimationRunning()) co_await NextFrame();
    Player.SetPosition(position);
    Player.PlayWalk();
    if (Foot) Foot->Visible = isFootVisible;
}

Routine ActPlayerUseWand::Run(MainSystem& sys) {
    const Vec3 position = Player.Position();
    const bool wasVisible = Foot && Foot->Visible;
    if (Foot) Foot->Visible = false;  // it is drawn in the player's hand
    sys.Msg().UseItem(*Item);
    sys.Play(SoundEffects::PlayerWaveWand);
    Player.ClearSealing(ToSealType(Item->Type()));
    Player.SetPosition(Vec3(Vec2(position), CharacterUtils::GetAttackPositionZ(Player)));
    Player.Play(Motion::Wand);
    co_await Player.WaitAnimation(5);
    if (Item->Value() < 1) co_return co_await RestoreWalk(position, wasVisible);

    sys.Play(SoundEffects::PlayerWand);
    const auto oldName = Item->TrueNameWithColor();
    Item->DecreaseValue(1);
    const auto front = FindFrontEnemy(Player.Loc(), Player.Dir, sys.DungeonSettingMaster().PlayerWandRange, sys);
    auto* target = front.Target;
    const bool isReflected = IsReflectMagic(target);
    const Dir dir = Player.Dir;
    const Vec3 offset = GetWandStarEffectOffset(dir), src = Player.ActualPosition() + offset,
               hit = GetEffectHitPosition(target, front.DestinationLoc);
    const bool isTowardsUs = dir == Dir::SE || dir == Dir::S || dir == Dir::SW;
    const float depth = isReflected && isTowardsUs ? target->Position().z + 0.01f : 0;
    co_await Parallel(RestoreWalk(position, wasVisible),
                      PlayMovingStarWithSub(src, ClampInScreen(src, CalcStarEnd(hit, offset, dir)), depth, sys));
    if (!target) co_return;

    if (isReflected) {
        sys.Play(SoundEffects::EnemyMagicReflection);
        const Vec3 end = Player.ActualPosition();
        co_await Parallel(target->ActionReflectionSkill(Opposite(dir)),
                          After(0.3f, PlayMovingStarWithSub(ClampInScreen(end, hit), end, depth, sys)));
        target = &Player;
    }
    if (!Item->Skill().Kind().HidesWandHitEffect) {
        sys.Play(SoundEffects::PlayerMagicalAttack);
        co_await EffectSprite::Play(Effect::HitMagic, target->ActualPosition(), sys);
    }
    if (Item->IsUnidentified()) RevealUnidentifiedItem(sys, oldName);
    co_await Item->Skill().Hit(Player, *target, sys);
}

}  // namespace pelmora
