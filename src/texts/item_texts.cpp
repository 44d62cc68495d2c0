#include "texts/item_texts.h"

#include "base/format.h"
#include "masterdata/ability_type.h"
#include "texts/colors.h"
#include "texts/terms/ability.h"
#include "texts/terms/common.h"
#include "texts/value_texts.h"

namespace pelmora {

namespace {

// How the strength stands beside the name.
enum class Form {
    Name,       // not at all
    Factor,     // x1.5, of 150
    Percent,    // (50%); a whole hundred has a name of its own
    Raw,        // (50%)
    Hundredth,  // (2.5%), of 250
    Value       // (+3)
};

struct Row {
    AbilityType type;
    Form form;
    Term name;
    Term invalidity = nullptr;  // of a percentage of 100
};

using T = TermDefinition::Ability;
using enum AbilityType;
const Row kRows[] = {{BeastKiller, Form::Factor, T::BeastKiller},
                     {InorganicKiller, Form::Factor, T::InorganicKiller},
                     {DemiHumanKiller, Form::Factor, T::DemiHumanKiller},
                     {DragonKiller, Form::Factor, T::DragonKiller},
                     {SlimeKiller, Form::Factor, T::SlimeKiller},
                     {PlantKiller, Form::Factor, T::PlantKiller},
                     {DevilKiller, Form::Factor, T::DevilKiller},
                     {BeastProtector, Form::Factor, T::BeastProtector},
                     {InorganicProtector, Form::Factor, T::InorganicProtector},
                     {DemiHumanProtector, Form::Factor, T::DemiHumanProtector},
                     {DragonProtector, Form::Factor, T::DragonProtector},
                     {SlimeProtector, Form::Factor, T::SlimeProtector},
                     {PlantProtector, Form::Factor, T::PlantProtector},
                     {DevilProtector, Form::Factor, T::DevilProtector},
                     {FireReduction, Form::Name, T::FireReduction},
                     {DefenseUp, Form::Name, T::DefenseUp},
                     {BlastReduction, Form::Raw, T::BlastReduction},
                     {OffenseUp, Form::Name, T::OffenseUp},
                     {NoEffectStatusBlindness, Form::Percent, T::BlindnessResistance, T::BlindnessInvalidity},
                     {NoEffectStatusDeepSleep, Form::Percent, T::DeepSleepResistance, T::DeepSleepInvalidity},
                     {NoEffectStatusConfusion, Form::Percent, T::ConfusionResistance, T::ConfusionInvalidity},
                     {NoEffectStatusDoubleSpeed, Form::Percent, T::DoubleSpeedResistance, T::DoubleSpeedInvalidity},
                     {NoEffectStatusHalfSpeed, Form::Percent, T::HalfSpeedResistance, T::HalfSpeedInvalidity},
                     {NoEffectPoison, Form::Percent, T::PoisonResistance, T::PoisonInvalidity},
                     {NoEffectDowngradeEquippedWeapon, Form::Percent, T::DowngradeResistance, T::DowngradeInvalidity},
                     {NoEffectDowngradeEquippedShield, Form::Percent, T::DowngradeResistance, T::DowngradeInvalidity},
                     {NoEffectDowngradeSwordAndShield, Form::Percent, T::DowngradeResistance, T::DowngradeInvalidity},
                     {NoEffectSwapLoc, Form::Percent, T::SwapLocResistance, T::SwapLocInvalidity},
                     {NoEffectWarp, Form::Percent, T::WarpResistance, T::WarpInvalidity},
                     {MaintainSatiety, Form::Name, T::MaintainSatiety},
                     {NoEffectTrap, Form::Raw, T::NoEffectTrap},
                     {ExpUp, Form::Factor, T::ExpUp},
                     {AccuracyUp, Form::Hundredth, T::AccuracyUp},
                     {CriticalHitUp, Form::Hundredth, T::CriticalHitUp},
                     {SureHitArrow, Form::Name, T::SureHitArrow},
                     {EvasionUp, Form::Hundredth, T::EvasionUp},
                     {NoEffectStatusSeal, Form::Percent, T::SealResistance, T::SealInvalidity},
                     {DisallowEnemyDivision, Form::Name, T::DisallowEnemyDivision},
                     {ThroughArrow, Form::Name, T::ThroughArrow},
                     {MaxHpUp, Form::Value, T::MaxHpUp},
                     {NoEffectTrip, Form::Percent, T::TripResistance, T::TripInvalidity},
                     {NoEffectCurse, Form::Percent, T::CurseResistance, T::CurseInvalidity},
                     {RandomEffect, Form::Name, T::RandomEffect}};

std::string Describe(const Row& row, int32_t value, bool isDetail) {
    if (row.form == Form::Percent && value == 100) return row.invalidity();
    const std::string& name = row.name();
    if (!isDetail) return name;
    switch (row.form) {
        case Form::Name:
            return name;
        case Form::Factor:
            return Format("{0}x{1:F1}", name, value / 100.0);
        case Form::Percent:
        case Form::Raw:
            return Format("{0}({1}%)", name, value);
        case Form::Hundredth:
            return Format("{0}({1:F1}%)", name, value / 100.0);
        case Form::Value:
            return Format("{0}({1:+#;-#;})", name, value);
    }
    return name;
}

}  // namespace

std::string GetAbilityText(const Ability& ability, bool isDetail) {
    if (ability.Id == SatietySpeedChange) return ability.Value > 100 ? T::SatietySpeedUp() : T::SatietySpeedDown();
    for (const Row& row : kRows)
        if (row.type == ability.Id) return Describe(row, ability.Value, isDetail);
    return {};
}

std::string Debug_GetAbilityText(const Ability* ability, bool isDetail) {
    if (!ability) return "";
    return ability->Id == AbilityType::None ? "なし" : GetAbilityText(*ability, isDetail);
}

std::string GetDisplayName(const Item& item) {
    return item.ItemMaster()->GetDisplayName(item.Value);
}
std::string_view GetFontColor(const Item& item) {
    if (item.IsCursed) return ColorConstants::CursedColor;
    return item.BonusAbility ? ColorConstants::BonusAbilityColor : ColorConstants::DefaultColor;
}
std::string GetDisplayNameWithColor(const Item& item) {
    return item.ItemMaster()->GetDisplayNameWithColor(item.Value, GetFontColor(item));
}
std::string GetDisplayNameWithColor(const RewardItem& item) {
    return item.ItemMaster()->GetDisplayNameWithColor(item.Value, ColorConstants::DefaultColor);
}

std::string GetDetailedAbilitiesText(const ItemMaster& master) {
    std::string lines;
    for (const Ability& ability : master.Abilities)
        if (const auto text = GetAbilityText(ability, true); !text.empty()) lines += (lines.empty() ? "" : "\n") + text;
    return lines;
}

std::string GetEffectiveText(const ItemMaster& master, const Item* item, const Ability* temporary,
                             bool isAdditionalIncluded) {
    std::string lines;
    for (const Ability& ability : master.Abilities)
        if (const auto text = GetAbilityText(ability, false); !text.empty()) lines += text + "\n";
    if (!item || !isAdditionalIncluded) return lines;
    const Ability* bonus = item->BonusAbility && item->BonusAbility->Ability ? &*item->BonusAbility->Ability : nullptr;
    for (const Ability* ability : {bonus, temporary})
        if (const auto text = ability ? GetAbilityText(*ability, true) : ""; !text.empty())
            lines += ToRichText(text, ColorConstants::BonusAbilityColor) + "\n";
    return lines;
}

std::string GetComparisonText(const Item& item, const Item* equippedWeapon, const Item* equippedShield) {
    using Common = TermDefinition::Common;
    const auto compare = [](const std::string& name, std::optional<int32_t> current, int32_t value) {
        return TermExtensions::FormatComparisonText(name, current, value, false);
    };
    std::string text = GetEffectiveText(*item.ItemMaster(), &item);
    if (const auto offense = item.Offense())
        return text + compare(Common::Attack(), equippedWeapon ? equippedWeapon->Offense() : 0, *offense);
    if (const auto defense = item.Defense())
        return text + compare(Common::Defence(), equippedShield ? equippedShield->Defense() : 0, *defense);
    if (!text.empty()) text.pop_back();
    return text;
}

}  // namespace pelmora
