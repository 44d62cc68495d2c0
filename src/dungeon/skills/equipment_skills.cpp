#include "base/enum_members.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// ── worse. Values: how much

struct DowngradingEquipmentResult {
    DowngradingEquipmentResultType Type{};
    std::string EquipmentNamePre;  // as it was before

    Routine LogResult(MainSystem& sys) const {
        constexpr Term kTerms[] = {nullptr, RunTexts::SkillDowngradingEquipment_LowerLimitFormat,
                                   RunTexts::SkillDowngradingEquipment_GuardedFormat,
                                   RunTexts::SkillDowngradingEquipment_DowngradedFormat};
        static_assert(std::size(kTerms) == CountMembers<DowngradingEquipmentResultType>());
        if (Type != DowngradingEquipmentResultType::None) sys.Message(kTerms[int(Type)], EquipmentNamePre);
        co_await Seconds(0.4f);
    }
};

using Downgrade = DowngradingEquipmentResult (*)(const SkillBase& skill, Player& player, MainSystem& sys);

template <ItemCategoryType type>
DowngradingEquipmentResult DowngradeOne(const SkillBase& skill, Player& player, MainSystem& sys) {
    const auto item = player.GetEquipment(type);
    if (!item) return {};
    auto name = item->DisplayNameWithColor();
    return {player.DowngradeEquipment(type, skill.GetValue(0), sys.Random()), std::move(name)};
}
constexpr Downgrade DowngradeWeapon = DowngradeOne<ItemCategoryType::Weapon>;
constexpr Downgrade DowngradeShield = DowngradeOne<ItemCategoryType::Shield>;
DowngradingEquipmentResult DowngradeWeaponOrShield(const SkillBase& skill, Player& player, MainSystem& sys) {
    std::vector<Downgrade> candidates;
    if (player.EquippedWeapon) candidates.push_back(DowngradeWeapon);
    if (player.EquippedShield) candidates.push_back(DowngradeShield);
    return candidates.empty() ? DowngradingEquipmentResult() : ChooseOne(candidates, sys.Random())(skill, player, sys);
}

template <Downgrade downgrade>
Routine Corrode(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto* player = sender.AsPlayer();
    if (!player) co_return;
    const auto result = downgrade(skill, *player, sys);
    co_await result.LogResult(sys);
}
template <Downgrade downgrade>
Routine CorrodeTarget(const SkillBase& skill, Enemy&, CharacterBase& target, MainSystem& sys) {
    return Corrode<downgrade>(skill, target, sys);
}
// With a cloud of rust.
Routine SpitRust(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sys.Play(SoundEffects::EnemyRustSkill);
    sender.Play(Motion::Skill);
    co_await sender.WaitAnimation(16);
    const Vec3 mouth = sender.ActualPosition() + Vec3(0, Config::Dot2Size(13));
    co_await Parallel(EffectSprite::Play(Effect::SmokeRust, mouth, sys), sender.RestoreWalkAnimation());
    co_await Corrode<DowngradeWeaponOrShield>(skill, target, sys);
}
// Writes a log line only when the shield was downgraded.
Routine AdditionalDowngradeShield(const SkillBase& skill, Enemy&, CharacterBase& target, MainSystem& sys) {
    auto* player = target.AsPlayer();
    if (!player) co_return;
    const auto result = DowngradeShield(skill, *player, sys);
    if (result.Type == DowngradingEquipmentResultType::Downgraded) co_await result.LogResult(sys);
}
Routine AdditionalCurse(const SkillBase&, Enemy&, CharacterBase& target, MainSystem& sys) {
    return target.IsPlayer() ? Proc::CurseEquipment(*target.AsPlayer(), sys) : Routine();
}

// ── better. Values: how much; the chance of more, and how much that is

Routine UpgradeInternal(const SkillBase& skill, ItemRef equipment, MainSystem& sys) {
    if (!equipment || !equipment->CanUpgradeStrength()) co_return sys.Message(RunTexts::NothingHappened);
    const auto old = equipment->DisplayNameWithColor();
    if (!equipment->UpgradeStrength(skill.GetValue(sys.IsFire(skill.GetValue(1)) ? 2 : 0)))
        co_return sys.Message(RunTexts::NothingHappened);
    sys.Play(SoundEffects::EffectGoodness2);
    sys.Message(RunTexts::SkillUpgradeEquippedItemBaseFormat, old, equipment->DisplayNameWithColor());
    if (equipment->IsCursed) {
        equipment->IsCursed = false;
        sys.Msg().RemoveCurse(equipment->DisplayNameWithColor());
    }
    co_await Seconds(0.7f);
}
Routine UpgradeEquippedWeapon(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return sender.IsPlayer() ? UpgradeInternal(skill, sender.AsPlayer()->EquippedWeapon, sys) : Routine();
}
Routine UpgradeEquippedShield(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return sender.IsPlayer() ? UpgradeInternal(skill, sender.AsPlayer()->EquippedShield, sys) : Routine();
}

constexpr SkillKind kEquipmentSkillKinds[] = {
    {.Id = SkillType::DowngradeEquippedWeapon,
     .Use = Corrode<DowngradeWeapon>,
     .Apply = CorrodeTarget<DowngradeWeapon>},
    {.Id = SkillType::DowngradeEquippedShield,
     .Use = Corrode<DowngradeShield>,
     .Apply = CorrodeTarget<DowngradeShield>},
    {.Id = SkillType::DowngradeEquippedWeaponOrShield, .Use = Corrode<DowngradeWeaponOrShield>, .Apply = SpitRust},
    {.Id = SkillType::DowngradeShieldAttack, .Apply = CorrodeTarget<DowngradeShield>},
    {.Id = SkillType::AdditionalDowngradeShieldAttack, .Apply = AdditionalDowngradeShield, .IsAdditional = true},
    {.Id = SkillType::AdditionalDowngradeEquippedWeaponOrShield,
     .Apply = CorrodeTarget<DowngradeWeaponOrShield>,
     .IsAdditional = true},
    {.Id = SkillType::AdditionalCurseEquipment, .Apply = AdditionalCurse, .IsAdditional = true},
    {.Id = SkillType::UpgradeEquippedWeapon, .Use = UpgradeEquippedWeapon},
    {.Id = SkillType::UpgradeEquippedSheild, .Use = UpgradeEquippedShield},
};

}  // namespace

const std::span<const SkillKind> kEquipmentSkills = kEquipmentSkillKinds;

}  // namespace pelmora
