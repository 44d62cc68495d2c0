#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/movements.h"
#include "masterdata/ability_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/sound_effects.h"

namespace pelmora::Proc {

int32_t BlastDamage::GetDamage(const CharacterBase& target, RandomBase& random) const {
    if (Type == BlastDamageType::Range) return Utils::RandomRange(std::max(1, MinValue), MaxValue, random);
    if (Type == BlastDamageType::Death) return target.Hp();
    const bool isHalf = Type == BlastDamageType::HpHalf && !target.IsStatus(StatusType::Adversity);
    return std::max(1, isHalf ? target.Hp() / 2 : target.Hp() - 1);
}

namespace {

int32_t CalcBlastDamage(const CharacterBase& target, const BlastDamage& damage, RandomBase& random) {
    if (target.IsStatus(StatusType::Invincible)) return 0;
    const int32_t full = damage.GetDamage(target, random);
    const int32_t reduction = std::clamp(target.GetAbilitySumValue(AbilityType::BlastReduction).value_or(0), 0, 100);
    return std::max(1, int32_t(float(full) + float(full * reduction) / -100));
}

// Enemies that die of it give no experience.
Routine InvolveEnemy(CharacterBase* sender, Enemy& enemy, DamageCause cause, BlastDamage blast, MainSystem& sys) {
    if (blast.Type != BlastDamageType::Death || enemy.HasAbility(AbilityType::BlastReduction)) {
        const int32_t damage = enemy.IsMetalKingSlime() ? 1 : CalcBlastDamage(enemy, blast, sys.Random());
        sys.Msg().Damage(enemy, damage);
        co_return co_await Damage(sender, enemy, damage, {.Cause = cause, .IsLostExp = true}, sys);
    }
    enemy.DamageHp(enemy.MaxHp(), cause, {}, sys.Random());
    co_await enemy.ActionDamage(true);
    if (DiesLikeAnybody(enemy, sys)) co_await CAction::DeadEnemy(enemy);
    enemy.OnDied(DeathCauseType::DestructionInvolved, false);
}
Routine InvolvePlayer(Player& player, DamageCause cause, BlastDamage blast, MainSystem& sys) {
    const int32_t damage = CalcBlastDamage(player, blast, sys.Random());
    co_await player.ActionDamageWithPopup(damage);
    player.DamageHp(damage, cause, {}, sys.Random());
}
Routine ReadySecondaryBlast(EnemyList enemies) {
    for (auto* enemy : enemies) {
        enemy->RemoveStatusAll(int32_t(StatusType::EnemyCaptureSuccessRateUp) |
                               int32_t(StatusType::EnemyCaptureSuccessPromise));
        enemy->View().ChangeBlastMode(BlastMode::Alert);
    }
    co_return;
}

}  // namespace

Routine Explode(Blast blast, MainSystem& sys) {
    auto& player = sys.Player();
    std::vector<Routine> all;
    auto* enemy = blast.Sender ? blast.Sender->AsEnemy() : nullptr;
    if (enemy) {
        if (enemy->StrategyType == StrategyType::Blast) co_await enemy->PlayOneShot(Motion::Skill);
        if (enemy->HasAbility(AbilityType::BlastReduction)) {
            all.push_back(InvolveEnemy(enemy, *enemy, blast.Cause, blast.SenderDamage, sys));
        } else if (!enemy->IsBoss()) {
            enemy->SetVisible(false);
            enemy->OnDied(DeathCauseType::SelfDestruction, false);
        }
    }
    for (const Loc loc : blast.SenderLoc.Neighbors()) RemoveFieldItem(FindFieldItem(loc, sys), sys);
    RemoveFieldItem(FindFieldItem(blast.SenderLoc, sys), sys);

    if (blast.Sender == &player && player.Hp() > 0)
        all.push_back(InvolvePlayer(player, blast.Cause, blast.SenderDamage, sys));
    else if (enemy ? enemy->IsNeighbor(player.Loc()) : !blast.Sender && player.Loc() == blast.SenderLoc)
        all.push_back(InvolvePlayer(player, blast.Cause, blast.PlayerDamage, sys));
    for (auto* involved : blast.Involved)
        all.push_back(InvolveEnemy(blast.Sender, *involved, blast.Cause, blast.EnemyDamage, sys));

    sys.Play(SoundEffects::EffectBlast);
    all.push_back(EffectSprite::Blast(blast.SenderLoc, sys));
    all.push_back(CAction::QuakeScreen(0.25f, sys));
    all.push_back(ReadySecondaryBlast(blast.Secondary));
    co_await Parallel(std::move(all));
    co_await sys.OnCaptureEnemyIfExists();
}

}  // namespace pelmora::Proc
