#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/attacks.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/blows.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"
#include "texts/terms/skill_crystal.h"

namespace pelmora {

namespace {

using ProcPlayerDirectAttack::Blow, ProcPlayerDirectAttack::FindTarget;

float Percent(const SkillBase& skill, int index) {
    return float(skill.GetValue(index)) / 100;
}

// ── on whoever stands in front. Nobody there: a swing at the air

Routine Strike(CharacterBase& sender, Blow blow, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    auto* target = FindTarget(player);
    return target ? ProcPlayerDirectAttack::Run(player, *target, std::move(blow), sys)
                  : ProcPlayerSwing::Run(player, sys);
}

// Values: the damage in percent.
Routine AttackFront(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return Strike(sender, {.IsAlwaysHit = true, .DamageFactor = Percent(skill, 0)}, sys);
}
Routine CriticalAttackFront(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    return Strike(sender, {.IsAlwaysHit = true, .IsAlwaysCritical = true}, sys);
}
Routine PlainAttackFront(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    return Strike(sender, {}, sys);
}

// Values: turns of half speed, and their chance.
Routine AttackAndHalfSpeed(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto* target = FindTarget(*sender.AsPlayer());
    const int32_t hp = target ? target->Hp() : 0;
    co_await Strike(sender, {}, sys);
    if (!target || target->Hp() < 1 || target->Hp() == hp || target->IsStatus(StatusType::HalfSpeed)) co_return;
    if (!sys.IsFire(skill.GetValue(1))) co_return;
    const SkillBase slow(SkillType::HalfSpeed, {skill.GetValue(0)}, skill.Owner);
    co_await slow.Use(*target, sys);
}

// Values: the least and the greatest number of blows.
Routine SuccessiveAttack(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    const int32_t count = std::max(1, Utils::RandomRange(skill.GetValue(0), skill.GetValue(1), sys.Random()));
    const auto* target = FindTarget(*sender.AsPlayer());
    for (int i = 0; i < count && (!target || target->Hp() > 0); i++) co_await Strike(sender, {}, sys);
}

// ── a theft from whoever stands in front, and away

void TellTheft(const ItemRef& item, bool isBagFull, Player& player, const Enemy& target, MainSystem& sys) {
    if (isBagFull) return sys.Message(TermDefinition::SkillCrystal::StealItemAndWarp_ItemsFull);
    if (!item) return sys.Message(TermDefinition::SkillCrystal::StealItemAndWarp_NotHaveAnythingFormat, target.Name());
    if (item->IsUnidentified() && player.ItemIdentificationManager.IsIdentified(item->MasterId()))
        item->IdentifyIndirectly();
    sys.Message(TermDefinition::SkillCrystal::StealItemAndWarp_StoleFormat, target.Name(),
                item->DisplayNameWithColor());
    AddPlayerItem(item, sys);
}
Routine StealItem(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    auto* target = FindTarget(player);
    if (!target) co_return co_await ProcPlayerSwing::Run(player, sys);

    const bool isBagFull = player.BaggageIsFull();
    const auto item = isBagFull ? nullptr : target->TakeAwayStealableItem();  // even if the blow misses
    if (skill.SkillId() == SkillType::CrystalAttackAndStealItemAndWarp) {
        co_await ProcPlayerDirectAttack::Run(player, *target, {}, sys);
        if (item) sys.Play(SoundEffects::EnemySteal);
    } else {
        sys.Play(SoundEffects::EnemySteal);
        co_await CharacterUtils::DirectAttackAnimation(player);
        if (!target->IsStatusSleepFamily()) co_await target->ActionDamage();
        player.PlayWalk();
    }
    TellTheft(item, isBagFull, player, *target, sys);
}

// ── on several at once

Routine StrikeAll(Player& player, EnemyList targets, float damageFactor, MainSystem& sys) {
    std::vector<Routine> blows;
    for (auto* target : targets)
        blows.push_back(
            ProcPlayerDirectAttack::Run(player, *target, {.DamageFactor = damageFactor, .HasAnimation = false}, sys));
    co_await Parallel(std::move(blows));
}
// Values: the length of the line, which no wall ends; the damage in percent; the look.
Routine AttackFront1(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    EnemyList targets;
    for (int n = 1; n <= skill.GetValue(0); n++)
        if (auto* enemy = FindEnemy(player.Loc().Forward(player.Dir, n), sys)) targets.push_back(enemy);
    return CharacterUtils::SwingingDownFistWithEffect(player, EffectSprite::GetCrystalHardSlash(skill.GetValue(2)),
                                                      SoundEffects::CrystalAttackFront1_3,
                                                      StrikeAll(player, Distinct(targets), Percent(skill, 1), sys));
}

// Values: the damage in percent; the look; more percent of an item.
Routine AttackFront3(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    std::function<void(Enemy&)> onHit;
    if (skill.SkillId() == SkillType::CrystalAttackFront3AndItemDropProbabilityBonus)
        onHit = [bonus = skill.GetValue(2)](Enemy& enemy) {
            enemy.ApplyStatus(StatusType::ItemDropProbabilityBonus, {Status::MaximumEffectiveTurns, bonus});
        };
    std::array<Routine, 3> blows;
    const Enemy* last = nullptr;  // a large one is struck once
    for (int i = 0; i < 3; i++) {
        auto* enemy = FindEnemy(player.Loc().Forward(Clockwise(player.Dir, i - 1)), sys);
        if (enemy && enemy != last)
            blows[std::size_t(i)] = ProcPlayerDirectAttack::Run(
                player, *enemy, {.DamageFactor = Percent(skill, 0), .HasAnimation = false, .OnHit = onHit}, sys);
        last = enemy;
    }
    return CharacterUtils::CrystalAttackFront3(player, std::move(blows), skill.GetValue(1));
}

constexpr SkillKind kAttackCrystalKinds[] = {
    {.Id = SkillType::CrystalAttackFront, .Use = AttackFront},
    {.Id = SkillType::CrystalAttackFrontForCriticalHit, .Use = CriticalAttackFront},
    {.Id = SkillType::CrystalAttackAndWarp, .Use = Steps<PlainAttackFront, WarpAway>},
    {.Id = SkillType::CrystalAttackAndHalfSpeed, .Use = AttackAndHalfSpeed},
    {.Id = SkillType::CrystalSuccessiveAttack, .Use = SuccessiveAttack},
    {.Id = SkillType::CrystalStealItemAndWarp, .Use = Steps<StealItem, WarpAway>},
    {.Id = SkillType::CrystalAttackAndStealItemAndWarp, .Use = Steps<StealItem, WarpAway>},
    {.Id = SkillType::CrystalAttackFront1, .Use = AttackFront1},
    {.Id = SkillType::CrystalAttackFront3, .Use = AttackFront3},
    {.Id = SkillType::CrystalAttackFront3AndItemDropProbabilityBonus, .Use = AttackFront3},
};

}  // namespace

const std::span<const SkillKind> kAttackCrystals = kAttackCrystalKinds;

}  // namespace pelmora
