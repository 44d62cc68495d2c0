#include "dungeon/skills/damage_steps.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/movements.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora::Proc {

bool DiesLikeAnybody(Enemy& enemy, MainSystem& sys) {
    const auto isRealBoss = [](const Enemy& e) { return e.IsBoss() && !e.IsPseudoBoss; };
    if (isRealBoss(enemy) && CountEnemies(isRealBoss, sys) == 1) return false;
    enemy.IsPseudoBoss = enemy.IsBoss();
    return true;
}

Routine DieIf(CharacterBase* attacker, CharacterBase& target, Hurt hurt, MainSystem& sys) {
    auto* enemy = target.AsEnemy();
    if (!enemy || enemy->Hp() > 0) co_return;
    const bool isByPlayer = attacker && attacker->IsPlayer();
    const auto cause = hurt.Cause.Type == CauseType::Poison ? DeathCauseType::Poison
                       : isByPlayer                         ? DeathCauseType::Player
                                                            : DeathCauseType::Enemy;
    if (DiesLikeAnybody(*enemy, sys)) {
        sys.Play(SoundEffects::EnemyDie);
        co_await CAction::DeadEnemy(*enemy);
    }
    enemy->OnDied(cause, hurt.Cause.IsItemDropPromised());
    if (isByPlayer) {
        const int32_t gained = hurt.IsLostExp ? 0 : attacker->CalcExpMagnification(enemy->Exp());
        sys.Msg().DieEnemy(*enemy, gained);
        if (!hurt.IsLostExp) sys.Player().ObtainExp(gained, sys.Random());
    } else if (attacker != enemy) {
        sys.Message(attacker ? RunTexts::MonsterDefeatMonsterMessageFormat : RunTexts::DefeatPlayerMessageFormat,
                    enemy->Name());
    }
}

namespace {
bool DrawWakeUpDeepSleepProbability(const CharacterBase& target, MainSystem& sys) {
    return target.IsPlayer() && target.IsStatus(StatusType::DeepSleep) &&
           sys.IsFire(sys.DungeonSettingMaster().DeepSleepWakeUpProbability);
}
}  // namespace

Routine Damage(CharacterBase* sender, CharacterBase& target, int32_t damage, Hurt hurt, MainSystem& sys) {
    if (target.IsPlayer() && target.IsStatus(StatusType::Invincible)) damage = 0;
    target.DamageHp(damage, hurt.Cause, hurt.Attributes, sys.Random());
    std::optional<Dir> walkDir;
    if (!target.IsPlayer() && target.Hp() > 0 && target.IsBlindness()) walkDir = Dirs::RandomDir(sys.Random());
    co_await target.ActionDamageWithPopup(damage, hurt.IsCritical, hurt.IsWakeUpDeepSleep, walkDir);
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

Routine EffectPopupResist(CharacterBase& target, MainSystem& sys, bool isShowLogMessage) {
    sys.Play(SoundEffects::EffectResist);
    if (isShowLogMessage) sys.Message(RunTexts::Skill_Resist, target.Name());
    co_await EffectAnim::PopupResist(target);
    co_await Seconds(0.2f);
}

Routine ReflectDirectDamageIf(CharacterBase& attacker, CharacterBase& defender, std::vector<int32_t> damages,
                              MainSystem& sys) {
    auto* player = defender.AsPlayer();
    if (attacker.IsPlayer() || !player || player->Hp() < 1 || player->IsStatus(StatusType::Invincible)) co_return;
    const auto percent = player->Statuses().DirectAttackReflectionValue();
    if (!percent) co_return;
    const int32_t oldLevel = player->LevelValue();
    for (std::size_t i = 0; i < damages.size() && (i == 0 || attacker.Hp() > 0); i++) {
        const int32_t damage =
            DamageCalculator::CapOnMetal(attacker, std::max(1, int32_t(double(damages[i] * *percent) / 100 + 0.5)));
        sys.PlaySeDamage(attacker, false);
        const auto& text = sys.Msg().Localize;
        const auto head = i == 0 ? text(RunTexts::ReflectionDamageHeadFormat, {player->Name()}) + "\n" : std::string();
        sys.Msg().Message(head + text(RunTexts::ReflectionDamageValueFormat, {MessageManager::MessageDamage(damage)}));
        co_await Damage(player, attacker, damage, {{CauseType::EnemyDirectAttackReflection}}, sys);
        co_await Seconds(0.1f);
    }
    if (player->LevelValue() > oldLevel) co_await player->CelebrateLevel();
    PassiveEnemyActionIf(sys);
    co_await sys.OnCaptureEnemyIfExists();
}

std::optional<SideEffect> DrawCurse(Player& player, RandomBase& random) {
    const auto candidates = player.CurseEquipmentCandidates();
    if (candidates.empty()) return {};
    if (player.Guard(AbilityType::NoEffectCurse, random)) return SideEffect{.IsGuarded = true};
    return SideEffect{.Equipment = ChooseOne(candidates, random)};
}
Routine CurseEquipment(Player& player, MainSystem& sys) {
    const auto curse = DrawCurse(player, sys.Random());
    if (!curse) co_return;
    if (curse->IsGuarded) co_return sys.Message(RunTexts::GuardCurse, player.Name());
    sys.Message(RunTexts::GotCursedMessageFormat, curse->Equipment->DisplayNameWithColor());
    curse->Equipment->IsCursed = true;
    sys.Play(SoundEffects::PlayerEquipmentCursed);
    co_await Seconds(0.8f);
}

Routine Elixir(CharacterBase& target, MainSystem& sys) {
    if (target.IsPlayer() && target.RecoverPower()) sys.Message(RunTexts::SkillElixir);
    for (const auto type : Status::GetNegativeStatusTypes())
        if (target.RemoveStatus(type)) sys.Msg().RecoverStatus(type);
    co_await Seconds(0.5f);
}

Routine TryTransformEnemy(CharacterBase& target, std::optional<int32_t> enemyMasterId, bool onlyFloorPopup,
                          MainSystem& sys) {
    auto* enemy = target.AsEnemy();
    if (!enemy) co_return co_await sys.MessageWithWait(RunTexts::NothingHappened);
    if (enemy->Guard(AbilityType::NoEffectEnemyTransformation, sys.Random()))
        co_return co_await EffectPopupResist(target, sys);
    if (!enemyMasterId)
        enemyMasterId = PickUpEnemyTransformationId(
            [id = enemy->Id()](const EnemyMaster& other) { return other.Id == id; }, onlyFloorPopup, sys);
    if (!enemyMasterId || !sys.MasterGetter().FindEnemyMaster(*enemyMasterId) || enemy->IsBoss() || enemy->IsQuad())
        co_return;
    enemy->OnDied(DeathCauseType::System, false);
    PlaceEnemy(*enemyMasterId, enemy->Loc(), enemy->Dir, true, sys);
    sys.Play(SoundEffects::EffectTransformation);
    co_await EffectSprite::Play(Effect::Smoke, enemy->Loc(), sys);
}

}  // namespace pelmora::Proc
