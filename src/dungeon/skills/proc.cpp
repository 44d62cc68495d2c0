#include "dungeon/skills/proc.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/effect_anim.h"

namespace pelmora::Proc {

namespace {

Routine DieIf(CharacterBase* attacker, CharacterBase& target, Hurt hurt, MainSystem& sys) {
    auto* enemy = target.AsEnemy();
    if (!enemy || enemy->Hp() > 0) co_return;
    const bool isByPlayer = attacker && attacker->IsPlayer();
    const auto cause = hurt.Cause.Type == CauseType::Poison ? DeathCauseType::Poison
                       : isByPlayer                         ? DeathCauseType::Player
                                                            : DeathCauseType::Enemy;
    const auto isRealBoss = [](const Enemy& e) { return e.IsBoss() && !e.IsPseudoBoss; };
    if (!isRealBoss(*enemy) || sys.CountEnemies(isRealBoss) != 1) {
        enemy->IsPseudoBoss = enemy->IsBoss();
        sys.Play(SoundEffects::EnemyDie);
        co_await CAction::DeadEnemy(*enemy);
    }
    enemy->OnDied(cause, hurt.Cause.IsItemDropPromised());
    if (isByPlayer) {
        const int32_t gained = hurt.IsLostExp ? 0 : attacker->CalcExpMagnification(enemy->Exp());
        sys.Msg().DieEnemy(*enemy, gained);
        if (!hurt.IsLostExp) sys.Player().ObtainExp(gained, sys.Random());
    } else if (attacker != enemy) {
        sys.Message(attacker ? "MonsterDefeatMonsterMessageFormat" : "DefeatPlayerMessageFormat", enemy->Name());
    }
}

bool DrawWakeUpDeepSleepProbability(const CharacterBase& target, MainSystem& sys) {
    return target.IsPlayer() && target.IsStatus(StatusType::DeepSleep) &&
           sys.IsFire(sys.DungeonSettingMaster().DeepSleepWakeUpProbability);
}

}  // namespace

Routine Damage(CharacterBase* sender, CharacterBase& target, int32_t damage, Hurt hurt, MainSystem& sys) {
    if (target.IsPlayer() && target.IsStatus(StatusType::Invincible)) damage = 0;
    target.DamageHp(damage, hurt.Cause, hurt.Attributes, sys.Random());
    auto walkDir = target.Dir;
    if (!target.IsPlayer() && target.Hp() > 0 && target.IsBlindness()) walkDir = Dirs::RandomDir(sys.Random());
    co_await target.ActionDamageWithPopup(damage, hurt.IsCritical, hurt.IsWakeUpDeepSleep, target.Dir, walkDir);
    co_await DieIf(sender, target, hurt, sys);
}

Routine DirectDamage(Player& player, CharacterBase& target, int32_t damage, bool isCritical, CauseType cause,
                     MainSystem& sys) {
    const bool isSparing =
        cause == CauseType::PlayerDirectAttack && player.HasAbility(AbilityType::DisallowEnemyDivision);
    Hurt hurt{{cause, 0, isSparing ? CauseAttribute::DisallowEnemyDivision : CauseAttribute::None}};
    hurt.IsCritical = isCritical;
    hurt.IsWakeUpDeepSleep = DrawWakeUpDeepSleepProbability(target, sys);
    return Damage(&player, target, damage, hurt, sys);
}
Routine DirectDamage(Enemy& enemy, CharacterBase& target, int32_t damage, MainSystem& sys) {
    Hurt hurt{{CauseType::Enemy, enemy.Id()}};
    hurt.IsWakeUpDeepSleep = DrawWakeUpDeepSleepProbability(target, sys);
    return Damage(&enemy, target, damage, hurt, sys);
}
Routine DamageBySkill(CharacterBase* sender, CharacterBase& target, int32_t damage, SkillDamageAttribute attributes,
                      DamageCause cause, MainSystem& sys) {
    return Damage(sender, target, damage, {cause, attributes}, sys);
}

Routine EffectPopupResist(CharacterBase& target, MainSystem& sys, bool isShowLogMessage) {
    sys.Play(SoundEffects::EffectResist);
    if (isShowLogMessage) sys.Message("Skill.Resist", target.Name());
    co_await EffectAnim::PopupResist(target);
    co_await Seconds(0.2f);
}

Routine ReflectDirectDamageIf(CharacterBase&, CharacterBase&, std::vector<int32_t>, MainSystem&) {
    return {};
}
Routine CurseEquipment(Player&, MainSystem&) {
    return {};
}
Routine Elixir(CharacterBase&, MainSystem&) {
    return {};
}
Routine TryTransformEnemy(CharacterBase&, std::optional<int32_t>, bool, MainSystem&) {
    return {};
}
Routine Explode(Blast, MainSystem&) {
    return {};
}

}  // namespace pelmora::Proc
