#include "dungeon/actors/character_base.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/skill_base.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// Values: satiety.
Routine Bread(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    RecoverySatiety(sender, skill.GetValue(0), sys);
    co_await Seconds(0.5f);
}
Routine MoldyBread(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::EffectPlayerPowerDamage);
    co_await sender.ActionDamage();
    const int32_t power = sender.Power;
    sender.DamagePower(1);
    if (sender.Power < power) sys.Message(RunTexts::SkillMoldyBread);
    co_await Bread(skill, sender, sys);
}

Routine RecoverPower(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    sender.RecoverPower();
    return sender.IsPlayer() ? sys.EffectMessage(RunTexts::SkillRecoverPower) : Routine();
}
Routine RecoverPersistentPoison(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    if (sender.RemoveStatus(StatusType::PersistentPoison)) sys.Msg().RecoverStatus(StatusType::PersistentPoison);
    return {};
}

constexpr SkillKind kFoodSkillKinds[] = {
    {.Id = SkillType::Bread, .Use = Bread},
    {.Id = SkillType::MoldyBread, .Use = MoldyBread},
    {.Id = SkillType::RecoverPower, .Use = RecoverPower, .HitsLikeUse = true},
    {.Id = SkillType::RecoverPersistentPoison, .Use = RecoverPersistentPoison, .HitsLikeUse = true},
};

}  // namespace

const std::span<const SkillKind> kFoodSkills = kFoodSkillKinds;

}  // namespace pelmora
