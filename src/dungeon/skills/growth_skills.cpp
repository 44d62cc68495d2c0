#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// Values: the least and the greatest gain.
int32_t DrawGain(const SkillBase& skill, MainSystem& sys) {
    return Utils::RandomRange(std::max(1, skill.GetValue(0)), skill.GetValue(1), sys.Random());
}

Routine MaxHpUp(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::EffectGoodness2);
    const int32_t gain = DrawGain(skill, sys);
    sender.IncreaseMaxHp(gain);
    return sys.MessageWithWait(RunTexts::SkillMaxHpUpFormat, sender.Name(), sys.Msg().MessageHeal(gain));
}
Routine MaxSatietyUp(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::EffectGoodness2);
    const int32_t gain = DrawGain(skill, sys);
    sys.Message(RunTexts::SkillMaxSatietyUpFormat, sys.Msg().MessageHeal(gain));
    sender.IncreaseMaxSatiety(gain);
    return {};
}

Routine MaxPowerUp(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    if (auto* enemy = sender.AsEnemy()) {
        sys.Play(SoundEffects::EffectStatusRise);
        co_await EffectSprite::Play(Effect::Rise, sender);
        sys.Play(SoundEffects::EffectGoodness2);
        enemy->OffenseCorrection += std::max(1, int32_t(enemy->Master().Atk * 0.1));
        co_return co_await sys.MessageWithWait(RunTexts::SkillMaxPowerUpForEnemyFormat, sender.Name());
    }
    sys.Play(SoundEffects::EffectGoodness2);
    const int32_t gain = DrawGain(skill, sys);
    const int32_t max = sender.MaxPower;
    sender.IncreaseMaxPower(gain);
    sender.HealPower(gain);
    if (sender.MaxPower > max)
        co_await sys.MessageWithWait(RunTexts::SkillMaxPowerUpFormat, sender.Name(), sys.Msg().MessagePositive(gain));
    else
        co_await LogNotWorking(sys);
}

Routine LevelUp(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    auto* player = sender.AsPlayer();
    if (!player || player->LevelValue() >= sys.MasterGetter().PlayerExpTable().PlayerMaxLevel())
        return LogNotWorking(sys);
    player->ForceLevelUp(sys.Random());
    return {};
}

Routine HalveHp(const SkillBase&, CharacterBase&, CharacterBase& target, MainSystem& sys) {
    if (target.Guard(AbilityType::NoEffectHalveHp, sys.Random()))
        co_return co_await Proc::EffectPopupResist(target, sys);
    sys.Play(SoundEffects::EffectStatusLower);
    co_await EffectSprite::Play(Effect::Lower, target);
    target.HalveHp();
    sys.Msg().HalveHp(target);
    sys.Play(SoundEffects::EffectBadness);
    co_await Seconds(0.5f);
}

// Values: satiety.
Routine ForgetMinimapAndIncreaseSatiety(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::EffectBadness);
    ForgetMinimap(sys);
    sys.Message(RunTexts::SkillForgetMinimap);
    RecoverySatiety(sender, skill.GetValue(0), sys);
    co_await Seconds(0.5f);
}

// ── one of several effects, under the name of the item that was used

// Values: item kinds to choose from.
Routine FireOrDoubleSpeed(const SkillBase& skill, CharacterBase& sender, CharacterBase& target, MainSystem& sys) {
    if (skill.Values().empty()) co_return;
    const auto* item = sys.MasterGetter().FindItemMaster(ChooseOne(skill.Values(), sys.Random()));
    if (!item) co_return;
    const SkillBase chosen(item->Skill, skill.Owner);
    co_await chosen.Hit(sender, target, sys);
}

// Values: item kinds never to choose. It never chooses one of its own kind either, which could go on for ever.
SkillBase ChoosePotion(const SkillBase& skill, MainSystem& sys) {
    std::vector<int32_t> floorIds;
    for (int floor = 1; floor <= sys.Dungeon().Master.FloorCount; floor++)
        floorIds.push_back(sys.Dungeon().CalcFloorId(floor));
    auto potions = sys.MasterGetter().CollectItemMasters(floorIds);
    std::erase_if(potions, [&](const ItemMaster* item) {
        return item->Type != ItemCategoryType::Potion || item->SkillId() == SkillType::RandomPotion ||
               std::ranges::find(skill.Values(), item->Id) != skill.Values().end();
    });
    if (potions.empty()) return {std::nullopt, skill.Owner};
    std::ranges::sort(potions, {}, &ItemMaster::Id);
    return {ChooseOne(potions, sys.Random())->Skill, skill.Owner};
}
Routine RandomPotion(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    const auto chosen = ChoosePotion(skill, sys);
    co_await chosen.Use(sender, sys);
}
Routine RandomPotion(const SkillBase& skill, CharacterBase& sender, CharacterBase& target, MainSystem& sys) {
    const auto chosen = ChoosePotion(skill, sys);
    co_await chosen.Hit(sender, target, sys);
}

constexpr SkillKind kGrowthSkillKinds[] = {
    {.Id = SkillType::MaxHpUp, .Use = MaxHpUp, .HitsLikeUse = true},
    {.Id = SkillType::MaxPowerUp, .Use = MaxPowerUp, .HitsLikeUse = true},
    {.Id = SkillType::MaxSatietyUp, .Use = MaxSatietyUp, .HitsLikeUse = true},
    {.Id = SkillType::LevelUp, .Use = LevelUp, .HitsLikeUse = true},
    {.Id = SkillType::HalveHp, .Hit = HalveHp},
    {.Id = SkillType::ForgetMinimapAndIncreaseSatiety, .Use = ForgetMinimapAndIncreaseSatiety},
    {.Id = SkillType::FireOrDoubleSpeed, .Hit = FireOrDoubleSpeed},
    {.Id = SkillType::RandomPotion, .Use = RandomPotion, .Hit = RandomPotion},
};

}  // namespace

const std::span<const SkillKind> kGrowthSkills = kGrowthSkillKinds;

}  // namespace pelmora
