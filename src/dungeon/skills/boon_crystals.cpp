// Crystals that improve the player or the player's items.
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"
#include "texts/colors.h"
#include "texts/item_texts.h"
#include "texts/terms/skill_crystal.h"

namespace pelmora {

namespace {

std::string ColoredAbility(const Ability& ability) {
    return ToRichText(GetAbilityText(ability, true), ColorConstants::BonusAbilityColor);
}

// ── on an item that the player chooses

// Values: the chance of a better rank.
Routine RedrawBonusAbility(const SkillBase& skill, CharacterBase& sender, ItemRef target, MainSystem& sys) {
    const bool isRankUp = target->RedrawBonusAbility(sys, skill.GetValue(0));
    const auto& ability = target->BonusAbility ? target->BonusAbility->Ability : std::nullopt;
    sys.Message(TermDefinition::SkillCrystal::RedrawBonusAbilityFormat,
                isRankUp ? sys.Msg().Localize(TermDefinition::SkillCrystal::RedrawBonusAbility_GreatSuccess, {})
                         : std::string(),
                target->DisplayNameWithColor(), ability ? ColoredAbility(*ability) : std::string());
    co_await sender.PlayOneShot(Motion::Joy0);
    co_await Seconds(1);
    sender.PlayWalk();
}
// Values: the least and the greatest number of charges.
Routine IncreaseUsageCountForWand(const SkillBase& skill, CharacterBase&, ItemRef target, MainSystem& sys) {
    const auto name = target->DisplayNameWithColor();
    const int32_t drawn = Utils::RandomRange(std::max(1, skill.GetValue(0)), skill.GetValue(1), sys.Random());
    const int32_t added = std::min(sys.DungeonSettingMaster().IncreaseUpperLimit - target->Value(), drawn);
    sys.Play(SoundEffects::EffectGoodness2);
    target->IncreaseValue(added);
    sys.Message(TermDefinition::SkillCrystal::IncreaseUsageCountForWandFormat, name, sys.Msg().MessagePositive(added));
    co_await Seconds(1);
}

// ── on what is worn, and on the player

Routine NoEffectDowngradeEquippedShield(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    const auto shield = sender.AsPlayer()->EquippedShield;
    if (!shield) co_return;
    shield->TemporaryAbility = Ability{AbilityType::NoEffectDowngradeEquippedShield, 100};
    sys.Message(TermDefinition::SkillCrystal::NoEffectDowngradeEquippedShieldFormat, shield->DisplayNameWithColor(),
                ColoredAbility(*shield->TemporaryAbility));
    sys.Play(SoundEffects::EffectStatusRise);
    co_await EffectSprite::Play(Effect::Rise, sender);
}
// Values: percent more experience.
Routine ExpBonus(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    if (sender.IsStatus(StatusType::ExpBonus)) {
        sys.Message(TermDefinition::SkillCrystal::ExpBonus_AlreadyExpBonusStatusFormat, sender.Name());
    } else {
        sys.Play(SoundEffects::EffectStatusRise);
        co_await EffectSprite::Play(Effect::Rise, sender);
        sys.Play(SoundEffects::EffectGoodness2);
        sender.ApplyStatus(StatusType::ExpBonus, {Status::MaximumEffectiveTurns, skill.GetValue(0)});
        sys.Message(TermDefinition::SkillCrystal::ExpBonus_ApplyFormat, sender.Name(), skill.GetValue(0));
    }
    co_await Seconds(1.3f);
}

constexpr SkillKind kBoonCrystalKinds[] = {
    {.Id = SkillType::CrystalRedrawBonusAbility,
     .UseOn = RedrawBonusAbility,
     .ExecuteType = SkillExecuteType::TargetSelection},
    {.Id = SkillType::CrystalIncreaseUsageCountForWand,
     .UseOn = IncreaseUsageCountForWand,
     .ExecuteType = SkillExecuteType::TargetSelection},
    {.Id = SkillType::CrystalNoEffectDowngradeEquippedShield, .Use = NoEffectDowngradeEquippedShield},
    {.Id = SkillType::CrystalExpBonus, .Use = ExpBonus},
    {.Id = SkillType::CrystalDirectAttackReflection, .Use = As<SkillType::DirectAttackReflection>},
    {.Id = SkillType::CrystalStealth, .Use = As<SkillType::Stealth>},
};

}  // namespace

const std::span<const SkillKind> kBoonCrystals = kBoonCrystalKinds;

}  // namespace pelmora
