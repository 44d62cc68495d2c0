#include "dungeon/actors/character_base.h"
#include "dungeon/core/main_system.h"
#include "dungeon/view/effect_anim.h"

namespace pelmora {

void CharacterBase::PlayWalk(pelmora::Dir dir, bool dontRestoreEquipment) {
    Dir = dir;
    _sprite->PlayWalk(dir, WalkingMotionSpeed(), dontRestoreEquipment);
}
void CharacterBase::PlayStepping(pelmora::Dir dir) {
    Dir = dir;
    _sprite->PlayWalk(dir, 2);
}
void CharacterBase::Play(Motion motion, pelmora::Dir dir) {
    Dir = dir;
    _sprite->Play(motion, dir);
}
void CharacterBase::PlayDamage(pelmora::Dir dir) {
    Dir = dir;
    _sprite->Play(Motion::Damage, IsStatusSleepFamily() ? pelmora::Dir::S : dir);
}

Routine CharacterBase::PlayOneShot(Motion motion) {
    Play(motion);
    co_await WaitAnimation();
}
Routine CharacterBase::Action(Motion motion, float pause) {
    co_await PlayOneShot(motion);
    co_await Seconds(pause);
    PlayWalk();
}

Routine CharacterBase::ActionDamage(pelmora::Dir damageDir, pelmora::Dir walkDir, bool isWakeUpDeepSleep) {
    RemoveStatus(StatusType::LightSleep);
    RemoveStatus(StatusType::Sleep);
    if (isWakeUpDeepSleep) RemoveStatus(StatusType::DeepSleep);
    PlayDamage(damageDir);
    co_await WaitAnimation();
    if (!IsPlayer() && Hp() < 1) co_return;  // the death goes on from here
    if (IsStatus(StatusType::DeepSleep))
        PlaySleep();
    else
        PlayWalk(walkDir);
}
Routine CharacterBase::ActionDamageWithPopup(int32_t damage, bool isCritical, bool isWakeUpDeepSleep,
                                             pelmora::Dir damageDir, pelmora::Dir walkDir) {
    Sys.PlayAside(EffectAnim::PopupDamageValue(*this, damage, isCritical));
    return ActionDamage(damageDir, walkDir, isWakeUpDeepSleep);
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

}  // namespace pelmora
