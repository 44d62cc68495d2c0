#include "dungeon/actors/character_base.h"
#include "dungeon/core/main_system.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"

namespace pelmora {

namespace {

// Values: hit points.
Routine Cure(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    EffectSpriteObject heal(Effect::Heal, EffectSprite::GetEffectPosition(sender), sys);
    heal.Start();
    sys.Play(SoundEffects::EffectCure);
    co_await heal.WaitAnimation(52);
    sys.Msg().Cure(sender, sender.Hp(), skill.GetValue(0));
    sys.PlayAside(EffectAnim::PopupCureValue(sender, skill.GetValue(0)));
    sender.HealHp(skill.GetValue(0));
    co_await heal.WaitAnimation();
}

constexpr SkillKind kAll[] = {
    {.Id = SkillType::CureHp, .Use = Cure},
    {.Id = SkillType::SimpleCureHp, .Use = Cure},
};

}  // namespace

const std::span<const SkillKind> kCureSkills = kAll;

}  // namespace pelmora
