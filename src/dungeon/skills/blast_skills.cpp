#include "dungeon/actors/enemy.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "masterdata/skill_type.h"

namespace pelmora {

namespace {

using enum Proc::BlastDamageType;

// Adjacent bombers do not die: they explode in a chain.
Routine BlastInternal(const SkillBase& skill, CharacterBase* sender, Loc center, Proc::BlastDamage player,
                      Proc::BlastDamage enemies, MainSystem& sys) {
    auto [bombers, others] = Partition(CollectNeighborEnemies(center, sys), std::mem_fn(&Enemy::IsLiveBomb));
    const auto cause = skill.Owner.ToDamageCause();
    for (auto* bomber : bombers) bomber->DamageHp(bomber->Hp() - 1, cause, {}, sys.Random());
    return Proc::Explode({.Sender = sender,
                          .SenderLoc = center,
                          .Involved = others,
                          .Secondary = bombers,
                          .Cause = cause,
                          .SenderDamage = player,
                          .PlayerDamage = player,
                          .EnemyDamage = enemies},
                         sys);
}

// Values: 0 leaves the player one hit point, others half of them.
Proc::BlastDamage PlayerDamage(const SkillBase& skill) {
    return {Proc::ConvertBlastDamageType(skill.GetValue(0))};
}
Routine Blast(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return BlastInternal(skill, nullptr, sender.Loc(), PlayerDamage(skill), {Death}, sys);
}
Routine SelfDestruction(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return BlastInternal(skill, &sender, sender.Loc(), PlayerDamage(skill), {Death}, sys);
}

// ── crystals. Values: the least and the greatest damage to the others

Routine Destruct(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return BlastInternal(skill, &sender, sender.Loc(), {Hp1}, {Range, skill.GetValue(0), skill.GetValue(1)}, sys);
}
Routine CoolDown(CharacterBase& sender) {
    co_await Seconds(0.2f);
    sender.View().ReleaseColorBlendOverwrite();
}
Routine GlowAndDestruct(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    co_await sender.View().Fade(1.3f, {1, 0, 0, 1}, 0.4f, 0.6f);
    co_await Parallel(Destruct(skill, sender, sys), CoolDown(sender));
}
// Values: and the turns for which those who survive it beside the player are slow.
Routine SlowDownNeighbors(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    const SkillBase slow(SkillType::HalfSpeed, {skill.GetValue(2), 0, 0}, skill.Owner);
    std::vector<Routine> all;
    for (auto* enemy : SortedByRow(CollectNeighborEnemies(sender.Loc(), sys)))
        if (enemy->Hp() > 0) all.push_back(slow.Use(*enemy, sys));  // a fallen boss still stands there
    co_await Parallel(std::move(all));
}

constexpr SkillKind kBlastSkillKinds[] = {
    {.Id = SkillType::Blast, .Use = Blast},
    {.Id = SkillType::SelfDestruction, .Use = SelfDestruction},
    {.Id = SkillType::CrystalDestruct, .Use = GlowAndDestruct},
    {.Id = SkillType::CrystalDestructAndHalfSpeed, .Use = Steps<Destruct, SlowDownNeighbors>},
};

}  // namespace

const std::span<const SkillKind> kBlastSkills = kBlastSkillKinds;

}  // namespace pelmora
