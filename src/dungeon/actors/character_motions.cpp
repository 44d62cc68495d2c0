#include "dungeon/actors/character_base.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/motion.h"
#include "masterdata/status_type.h"

namespace pelmora {

void CharacterBase::PlayWalk(pelmora::Dir dir, bool dontRestoreEquipment) {
    Dir = dir;
    _sprite->PlayWalk(dir, WalkingMotionSpeed(), dontRestoreEquipment);
}
void CharacterBase::PlayWalkWithSpeed(pelmora::Dir dir, float speed) {
    Dir = dir;
    _sprite->PlayWalk(dir, speed);
}
void CharacterBase::Play(Motion motion, pelmora::Dir dir) {
    Dir = dir;
    _sprite->Play(motion, dir);
}
void CharacterBase::PlayDamage() {
    _sprite->Play(Motion::Damage, IsStatusSleepFamily() ? pelmora::Dir::S : Dir);
}
void CharacterBase::PlaySleep() {
    Play(Motion::Sleep);
}
void CharacterBase::PlayShoot(pelmora::Dir dir, int32_t arrowImageId) {
    Dir = dir;
    _sprite->PlayShoot(dir, arrowImageId);
}

Routine CharacterBase::RestoreWalkAnimation(int toWaitFrameNo) {
    co_await WaitAnimation(toWaitFrameNo);
    PlayWalk();
}
Routine CharacterBase::WalkAfter(float seconds) {
    co_await Seconds(seconds);
    PlayWalk();
}
Routine CharacterBase::PlaybackWalkIfNot() {
    return _sprite->IsWalking() ? Routine() : RestoreWalkAnimation();
}
Routine CharacterBase::PlayOneShot(Motion motion) {
    Play(motion);
    co_await WaitAnimation();
}
Routine CharacterBase::PlayOneShotDamage() {
    RemoveStatus(StatusType::LightSleep);
    RemoveStatus(StatusType::Sleep);
    PlayDamage();
    co_await WaitAnimation();
}
Routine CharacterBase::Action(Motion motion, float pause) {
    co_await PlayOneShot(motion);
    co_await Seconds(pause);
    PlayWalk();
}

Routine CharacterBase::ActionReflectionSkill(pelmora::Dir dir) {
    Dir = dir;
    co_await PlayOneShot(Motion::Skill);
    PlayIdle();
}

Routine CharacterBase::ActionDamage(bool isWakeUpDeepSleep, std::optional<pelmora::Dir> walkDir) {
    const auto dir = walkDir.value_or(Dir);
    if (isWakeUpDeepSleep) RemoveStatus(StatusType::DeepSleep);
    co_await PlayOneShotDamage();
    if (!IsPlayer() && Hp() < 1) co_return;  // the death motion continues from this frame
    if (IsStatus(StatusType::DeepSleep))
        PlaySleep();
    else
        PlayWalk(dir);
}
Routine CharacterBase::ActionDamageWithPopup(int32_t damage, bool isCritical, bool isWakeUpDeepSleep,
                                             std::optional<pelmora::Dir> walkDir) {
    Sys.PlayAside(EffectAnim::PopupDamageValue(*this, damage, isCritical));
    return ActionDamage(isWakeUpDeepSleep, walkDir);
}

Routine CharacterBase::ActionEat() {
    co_await Action(Motion::Eat);
    co_await Seconds(0.3f);
}
Routine CharacterBase::ActionDrink(bool dontRestoreEquipment) {
    co_await PlayOneShot(Motion::Drink);
    _sprite->HideWeapon();
    PlayWalk(Dir, dontRestoreEquipment);
}
Routine CharacterBase::ActionDie() {
    co_await PlayOneShot(Motion::Die0);
    Play(Motion::Die1);
    co_await Seconds(2);
}
Routine CharacterBase::ActionSummon() {
    co_await PlayOneShot(Motion::Summon0);
    Play(Motion::Summon1);
}

}  // namespace pelmora
