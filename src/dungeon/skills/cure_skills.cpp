#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

Routine Cure(CharacterBase& target, Routine cure, MainSystem& sys) {
    return WorkUnder(Effect::Heal, SoundEffects::EffectCure, 52, target, std::move(cure), sys);
}

Routine HealHp(CharacterBase& target, int32_t amount, MainSystem& sys) {
    sys.Msg().Cure(target, target.Hp(), amount);
    co_await EffectAnim::PopupCureValue(target, amount);
    target.HealHp(amount);
}

// A drink that would heal full HP raises the maximum HP instead.
bool ShouldIncreaseMaxHp(const SkillBase& skill, CharacterBase& target) {
    auto* player = target.AsPlayer();
    return player && player->IsFullHp() && player->MaxHp() < player->MaxHpUpperLimit() &&
           skill.Owner.CauseType() == CauseType::ItemPotion;
}
void IncreaseMaxHp(Player& player, MainSystem& sys) {
    constexpr int32_t kPercents[] = {90, 9, 1};
    const int32_t increment = Utils::ChooseWithPercent(kPercents, sys.Random()).value_or(0) + 1;
    const int32_t amount = std::min(increment, player.MaxHpUpperLimit() - player.MaxHp());
    player.IncreaseMaxHp(amount);
    sys.Message(RunTexts::SkillMaxHpUpFormat, player.Name(), sys.Msg().MessageHeal(amount));
}

Routine CureHpInternal(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    if (ShouldIncreaseMaxHp(skill, target))
        IncreaseMaxHp(*target.AsPlayer(), sys);
    else
        co_await HealHp(target, skill.GetValue(0), sys);
}
Routine CureHpAndHungerInternal(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    co_await CureHpInternal(skill, target, sys);
    if (!target.IsPlayer()) co_return;
    co_await Seconds(0.5f);
    target.DecreaseSatiety(skill.GetValue(1));
    sys.Message(RunTexts::SkillDecreaseSatiety);
}

// Values: hit points.
Routine CureHp(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return Cure(sender, CureHpInternal(skill, sender, sys), sys);
}
Routine SimpleCureHp(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return Cure(sender, HealHp(sender, skill.GetValue(0), sys), sys);
}
// Values: hit points, satiety that it costs.
Routine CureHpAndHunger(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return Cure(sender, CureHpAndHungerInternal(skill, sender, sys), sys);
}

bool CanElixirHelp(const SkillBase&, CharacterBase& target) {
    return (target.IsPlayer() && target.Power < target.MaxPower) ||
           std::ranges::any_of(Status::GetNegativeStatusTypes(), [&](auto type) { return target.IsStatus(type); });
}
Routine Elixir(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    if (!CanElixirHelp(skill, sender)) co_return co_await LogNotWorking(sys);
    sys.Play(SoundEffects::EffectCure);
    co_await EffectSprite::Play(Effect::Heal, sender);
    co_await Proc::Elixir(sender, sys);
}

constexpr SkillKind kCureSkillKinds[] = {
    {.Id = SkillType::CureHp, .Use = CureHp, .HitsLikeUse = true},
    {.Id = SkillType::CureHpAndHunger, .Use = CureHpAndHunger, .HitsLikeUse = true},
    {.Id = SkillType::Elixir, .Use = Elixir, .HitsLikeUse = true, .IsEffective = CanElixirHelp},
    {.Id = SkillType::SimpleCureHp, .Use = SimpleCureHp},
};

}  // namespace

const std::span<const SkillKind> kCureSkills = kCureSkillKinds;

}  // namespace pelmora
