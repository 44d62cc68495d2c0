#include "dungeon/actors/enemy.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

float Enemy::HpPercent() const {
    return float(Hp() * 100) / float(MaxHp());
}
namespace {
// The fuse tells how near a bomber is to exploding.
void ShowDamageByFuse(const Enemy& enemy, bool isLow) {
    if (isLow)
        enemy.View().ChangeBlastMode(BlastMode::Alert);
    else if (!enemy.IsFullHp())
        enemy.View().ChangeBlastMode(BlastMode::Active);
}
}  // namespace
void Enemy::OnInitialFloorPlaced() {
    if (IsStatusAny(StatusType::LightSleep, StatusType::Sleep))
        View().ChangeBlastMode(BlastMode::Silent);
    else
        ShowDamageByFuse(*this, HpPercent() <= float(_master.StrategyValue1));
}

// A bomber that is about to explode cannot be hasted.
bool Enemy::ApplyStatus(StatusType type, StatusParams params) {
    if (type == StatusType::DoubleSpeed && IsBomberSeries() && HpPercent() <= float(_master.StrategyValue1))
        return false;
    return CharacterBase::ApplyStatus(type, std::move(params));
}

void Enemy::DamageHp(int32_t damage, const DamageCause& cause, SkillDamageAttribute attributes, RandomBase& random) {
    CharacterBase::DamageHp(damage, cause, attributes, random);
    if (Hp() > 0) DoPassive(cause, attributes, random);
}

void Enemy::DoPassive(const DamageCause& cause, SkillDamageAttribute attributes, RandomBase& random) {
    using S = pelmora::StrategyType;
    const float percent = HpPercent();
    const bool isLow = percent <= float(_master.StrategyValue1);
    const bool isSealed = IsStatus(StatusType::Seal);
    PassiveAct = EnemyPassiveAct::None;
    ShowDamageByFuse(*this, isLow);

    if (StrategyType == S::Blast && percent <= float(_master.StrategyValue2)) {
        if (isSealed || cause.DisallowEnemyBlast())
            ApplyStatus(StatusType::HalfSpeed);
        else
            PassiveAct = EnemyPassiveAct::Blast;
    } else if (StrategyType == S::Blast && isLow) {
        ApplyStatus(StatusType::HalfSpeed);
    }
    if (isSealed) return;

    const bool isDividing = StrategyType == S::Division || StrategyType == S::DivisionByPhysicalDamage ||
                            StrategyType == S::SwordSlimeOriginal || StrategyType == S::SwordSlimeClone ||
                            StrategyType == S::DivisionByPhysicalDamageCrown;
    const bool isBlow = cause.Type == CauseType::PlayerDirectAttack || cause.Type == CauseType::PlayerArrowAttack ||
                        cause.Type == CauseType::PlayerItemThrowing ||
                        cause.Type == CauseType::EnemyDirectAttackReflection;
    if (isDividing && isBlow && !cause.DisallowEnemyDivision() && Utils::IsFire(_master.StrategyValue1, random))
        PassiveAct = EnemyPassiveAct::Division;
    if (IsMetalKingSlime() && random.Next(2) == 0) PassiveAct = EnemyPassiveAct::Warp;
    if (Skill.SkillId() == SkillType::LevelDown && ExpBonus > 0) PassiveAct = EnemyPassiveAct::Warp;
    if ((IsFireChanger() && HasFlag(attributes, SkillDamageAttribute::Ice)) ||
        (IsIceChanger() && HasFlag(attributes, SkillDamageAttribute::Fire)))
        PassiveAct = EnemyPassiveAct::ChangeAttribute;
}

void Enemy::SpendCharge() {
    View().SetAuraVisible(false);
    RemoveStatus(StatusType::PowerCharged);
}

// Eating bread gives a bread pursuer the status Awakening.
Routine Enemy::AwakeByEatingBread(DungeonItem& bread) {
    Sys.Message(RunTexts::EatItemFormat, Name(), bread.DisplayNameWithColor());
    Sys.Play(SoundEffects::PlayerEating);
    if (InScreen(*this, Sys)) co_await ActionEat();
    const int32_t turns = GetStrategyRestValue(0);
    const SkillBase skill(SkillType::Awakening, {turns, _master.StrategyValue1, _master.StrategyValue2}, Skill.Owner);
    co_await skill.Use(*this, Sys);
}

}  // namespace pelmora
