#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

Routine Elixir(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    return Proc::Elixir(sender, sys);
}
// Skipped without an ill: the log must not call a crystal useless that still does something.
Routine CureIlls(const SkillBase& outer, CharacterBase& sender, MainSystem& sys) {
    const SkillBase cure(SkillType::Elixir, {}, outer.Owner);
    if (cure.IsEffective(sender)) co_await cure.Use(sender, sys);
}
Routine Satisfy(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    RecoverySatiety(sender, sender.MaxSatiety(), sys);
    return {};
}
Routine Feed(const SkillBase& outer, CharacterBase& sender, MainSystem& sys) {
    RecoverySatiety(sender, outer.GetValue(1), sys);
    return {};
}

// Values: the least and the greatest gain.
Routine Grow(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    const int32_t gain = Utils::RandomRange(skill.GetValue(0), skill.GetValue(1), sys.Random());
    constexpr int32_t kEverything = 999;
    sys.Msg().CureFullAndMaxHpUp(sender, gain);
    sender.HealHpAndMaxHpUp(kEverything, gain);
    co_await EffectAnim::PopupCureValue(sender, kEverything);
}
Routine HealHpAndMaxHpUp(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return WorkUnder(Effect::Heal, SoundEffects::EffectCure, 52, sender, Grow(skill, sender, sys), sys);
}

constexpr SkillKind kHealCrystalKinds[] = {
    {.Id = SkillType::CrystalHeal, .Use = As<SkillType::CureHp>},
    {.Id = SkillType::CrystalHealAndCurePoison,
     .Use = Steps<As<SkillType::CureHp>, As<SkillType::RecoverPersistentPoison>>},
    {.Id = SkillType::CrystalSatisfiedAndElixir, .Use = Steps<CureIlls, Satisfy>},
    {.Id = SkillType::CrystalHealHpAndSatiety, .Use = Steps<As<SkillType::CureHp>, Feed>},
    {.Id = SkillType::CrystalHealAndWarp, .Use = Steps<As<SkillType::CureHp>, WarpAway>},
    {.Id = SkillType::CrystalHealHpAndElixir, .Use = Steps<As<SkillType::CureHp>, Elixir>},
    {.Id = SkillType::CrystalHealHpAndMaxHpUp, .Use = HealHpAndMaxHpUp},
};

}  // namespace

const std::span<const SkillKind> kHealCrystals = kHealCrystalKinds;

}  // namespace pelmora
