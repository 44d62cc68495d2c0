// Acts of an enemy on itself: eating, exploding, taking damage, dividing, fleeing and transforming.
#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/effect_anim.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

Routine ActEnemyTakeBread::Run(MainSystem& sys) {
    if (!RemoveFieldItem(_bread, sys)) return {};  // a double-speed enemy has eaten it with its first act
    return Enemy.AwakeByEatingBread(*_bread->Item);
}

Routine ActEnemySelfDestruction::Run(MainSystem& sys) {
    using Proc::BlastDamageType;
    Enemy.RemoveStatus(StatusType::TimeBomb);
    co_await Proc::Explode({.Sender = &Enemy,
                            .SenderLoc = Enemy.Loc(),
                            .Involved = _involved,
                            .Secondary = _secondary,
                            .Cause = {CauseType::Enemy, Enemy.Id()},
                            .SenderDamage = {BlastDamageType::Death},
                            .PlayerDamage = {_playerDamage},
                            .EnemyDamage = {BlastDamageType::Death}},
                           sys);
}

Routine ActEnemyPersistentPoison::Run(MainSystem& sys) {
    const DamageCause cause{CauseType::Poison};
    sys.Play(SoundEffects::EffectPersistentPoisonDamage);
    sys.Msg().PersistentPoison(Enemy, _damage);
    if (_damage >= Enemy.Hp()) {
        co_await Proc::Damage(nullptr, Enemy, _damage, {cause}, sys);
        co_await sys.OnCaptureEnemyIfExists();
    } else {
        sys.PlayAside(EffectAnim::PopupDamageValue(Enemy, _damage, false));
        Enemy.RemoveStatus(StatusType::LightSleep);
        Enemy.RemoveStatus(StatusType::Sleep);
        Enemy.DamageHp(_damage, cause, SkillDamageAttribute::None, sys.Random());
    }
}

Routine ActEnemyPassiveAttributeChange::Run(MainSystem& sys) {
    sys.Play(SoundEffects::EffectAttributeChange);
    sys.Message(RunTexts::ActEnemyPassiveAttributeChangeFormat, Enemy.Name());
    co_await AttributeChangerTransformation(Enemy, _isActImmediately, sys);
    co_await Seconds(0.3f);
    Enemy.ActCount = 0;  // otherwise an enemy with nothing to transform into would retry for ever
}

std::optional<int32_t> ActEnemyPassiveDivision::CalcCloneEnemyMasterId(RandomBase& random) const {
    using enum StrategyType;
    switch (Enemy.StrategyType) {
        case Division:
            return Enemy.Id();
        case SwordSlimeOriginal:
        case SwordSlimeClone:
            return Enemy.Master().StrategyValue2;
        case DivisionByPhysicalDamage:
        case DivisionByPhysicalDamageCrown:
            return Utils::ChooseWithCandidates(Enemy.Master().StrategyRestValues, random);
        default:
            return {};
    }
}
Routine ActEnemyPassiveDivision::Run(MainSystem& sys) {
    const auto id = CalcCloneEnemyMasterId(sys.Random());
    if (!id) return {};
    const bool isSlowToWake =
        Enemy.StrategyType == StrategyType::SwordSlimeOriginal || Enemy.StrategyType == StrategyType::SwordSlimeClone;
    return DivideEnemy(Enemy, *id, _destination, !isSlowToWake, sys);
}

Routine ActEnemyPassiveWarp::Run(MainSystem& sys) {
    sys.Message(RunTexts::Warped, Enemy.Name());
    return Warp(Enemy, sys);
}

}  // namespace pelmora
