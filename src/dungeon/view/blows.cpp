#include "dungeon/view/blows.h"
#include "dungeon/actors/acts/act_enemy_attack.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "storage/sound_effects.h"

namespace pelmora::CharacterUtils {

namespace {

constexpr int kHitFrame = 7, kSlashHitFrame = 9;  // of the heroes' attack

Routine PlayUntil(CharacterBase& character, Motion motion, int frame) {
    character.Play(motion);
    co_await character.WaitAnimation(frame);
}
int HitFrame(const Enemy& enemy) {
    return FindEnemyBlow(enemy.Master().AttackMotionId).HitFrame;
}

// A player who strikes northward is drawn in front of the slash.
float SlashZ(const Player& player, float behind) {
    const bool isNorthward = player.Dir == Dir::N || player.Dir == Dir::NE || player.Dir == Dir::NW;
    return isNorthward ? behind : 0;
}

}  // namespace

float GetAttackPositionZ(const CharacterBase& character) {
    const Loc own = character.IsQuad() ? character.Loc().Forward(Dir::S) : character.Loc();
    const Loc front = own.Forward(character.Dir);
    return Depth::CalcZ(front.Row < own.Row ? front : own) - Depth::ThresholdZ;
}
Vec3 CalcPlayerAttackDstPosition(const Player& player) {
    const Vec3 from = player.Position(), way = player.Front().ToPosition() - from;
    const float part = IsDiagonal(player.Dir) ? 2.5f : 3;
    return {from.x + way.x / part, from.y + way.y / part, GetAttackPositionZ(player)};
}
Vec3 CalcEnemyAttackDstPosition(const Enemy& attacker, const CharacterBase& target) {
    const Vec3 from = attacker.Position(), to = attacker.Loc().Forward(attacker.Toward(target)).ToPosition();
    const float rate = float(FindEnemyBlow(attacker.Master().AttackMotionId).ApproachRate) / 100;
    return {engine::Lerp(from.x, to.x, rate), engine::Lerp(from.y, to.y, rate), GetAttackPositionZ(attacker)};
}

Routine AttackAndWaitToHit(Player& player) {
    return PlayUntil(player, Motion::Attack, kHitFrame);
}
Routine AttackAndWaitToHit(Enemy& enemy) {
    return PlayUntil(enemy, Motion::Attack, HitFrame(enemy));
}
Routine SkillAttackAndWaitToHit(Enemy& enemy) {
    return PlayUntil(enemy, Motion::Skill, HitFrame(enemy));
}
Routine MoveDuringDirectAttack(Player& player) {
    return CAction::MoveWithEase(player, 0.1f, CalcPlayerAttackDstPosition(player), EaseType::OutExpo);
}
Routine Lunge(Enemy& attacker, const CharacterBase& target) {
    return CAction::MoveWithEase(attacker, 0.1f, CalcEnemyAttackDstPosition(attacker, target), EaseType::OutExpo);
}
Routine DirectAttackAnimation(Player& player) {
    return Parallel(AttackAndWaitToHit(player), MoveDuringDirectAttack(player));
}
Routine DirectAttackAnimation(Enemy& sender, CharacterBase& target) {
    return Parallel(AttackAndWaitToHit(sender), Lunge(sender, target));
}
Routine SkillAttackAnimation(Enemy& sender, CharacterBase& target) {
    return Parallel(SkillAttackAndWaitToHit(sender), Lunge(sender, target));
}

Routine SwingingDownFist(Player& player, Routine atHit) {
    co_await AttackAndWaitToHit(player);
    co_await Parallel(std::move(atHit), RestoreWalk(player));
}

Routine SwingingDownFistWithEffect(Player& player, Effect effect, SoundEffects sound, Routine atHit) {
    EffectSpriteObject slash(effect, player.ActualPosition(), player.Sys,
                             SlashZ(player, GetAttackPositionZ(player) + Depth::ThresholdZ));
    slash.Play(player.Dir);
    player.Sys.Play(sound);
    co_await PlayUntil(player, Motion::Attack, kSlashHitFrame);
    co_await Parallel(std::move(atHit), RestoreWalk(player));
}

namespace {
Routine CrystalAttackFront3Internal(const EffectSpriteObject& slash, int frame, Routine atHit) {
    if (!atHit) co_return;
    co_await slash.WaitAnimation(frame);
    co_await std::move(atHit);
}
}  // namespace

Routine CrystalAttackFront3(Player& player, std::array<Routine, 3> atHits, int32_t effectType) {
    const Loc nearest{player.Dir == Dir::N ? -1 : 0, player.Dir == Dir::NE ? 1 : -1};  // to the eye, of the three
    EffectSpriteObject slash(EffectSprite::GetCrystalWideSlash(effectType), player.ActualPosition(), player.Sys,
                             SlashZ(player, Depth::CalcZ(player.Loc() + nearest)));
    slash.Play(player.Dir);
    player.Play(Motion::Attack);
    player.Sys.Play(SoundEffects::CrystalAttackFront3);
    co_await Parallel(CrystalAttackFront3Internal(slash, 9, std::move(atHits[0])),
                      CrystalAttackFront3Internal(slash, 12, std::move(atHits[1])),
                      CrystalAttackFront3Internal(slash, 15, std::move(atHits[2])), RestoreWalk(player));
}

namespace {
Routine MissInternal(Player& player, CharacterBase& target) {
    player.Sys.Msg().Miss(player);
    player.Sys.Play(SoundEffects::PlayerAttackMiss);
    co_await EffectAnim::PopupMiss(target);
}
}  // namespace
Routine Miss(Player& player, CharacterBase& target) {
    return Parallel(SwingingDownFist(player, MissInternal(player, target)), MoveDuringDirectAttack(player));
}

Routine RestoreWalk(CharacterBase& character) {
    co_await character.WaitAttackAnimation();
    character.SetPosition(character.Loc().ToPosition());
    if (character.View().IsAttacking()) character.PlayWalk();  // another motion belongs to whoever has started it
}

}  // namespace pelmora::CharacterUtils
