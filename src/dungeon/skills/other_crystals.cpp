#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/main_system.h"
#include "dungeon/core/utils.h"
#include "dungeon/skills/proc_attack.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/effect_sprite.h"
#include "texts/colors.h"
#include "texts/item_extensions.h"

namespace pelmora {

namespace {

std::string ColoredAbility(const Ability& ability) {
    return ToRichText(GetAbilityText(ability, true), ColorConstants::BonusAbilityColor);
}
Routine WarpStairsRoom(const SkillBase&, CharacterBase&, MainSystem& sys) {
    return sys.WarpStairsRoom();
}

// ── a theft from whoever stands in front, and away

void TellTheft(const PlayerStealResult& result, Player& player, const Enemy& target, MainSystem& sys) {
    if (result.Type == StealResultType::BaggageFull) return sys.Message("SkillCrystal.StealItemAndWarp.ItemsFull");
    if (result.Type == StealResultType::NoItem)
        return sys.Message("SkillCrystal.StealItemAndWarp.NotHaveAnythingFormat", target.Name());
    if (!result.Item) return;
    auto& item = *result.Item;
    if (item.IsUnidentified() && player.ItemIdentificationManager.IsIdentified(item.MasterId()))
        item.IdentifyIndirectly();
    sys.Message("SkillCrystal.StealItemAndWarp.StoleFormat", target.Name(), item.DisplayNameWithColor());
    sys.AddPlayerItem(result.Item);
}
Routine StealItem(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto& player = *sender.AsPlayer();
    auto* target = ProcPlayerDirectAttack::FindTarget(player);
    if (!target) co_return co_await ProcPlayerSwing::Run(player, sys);

    const auto result = SkillBase::Steal(player, *target, 100, sys);  // whatever becomes of the blow
    if (skill.SkillId() == SkillType::CrystalAttackAndStealItemAndWarp) {
        co_await ProcPlayerDirectAttack::Run(player, *target, {}, sys);
        if (result.Item) sys.Play(SoundEffects::EnemySteal);
    } else {
        sys.Play(SoundEffects::EnemySteal);
        co_await CharacterUtils::DirectAttackAnimation(player);
        if (!target->IsStatusSleepFamily()) co_await target->ActionDamage(target->Dir, target->Dir, false);
        player.PlayWalk();
    }
    TellTheft(result, player, *target, sys);
}

// ── on an item that the player chooses

// Values: the chance of a better rank.
Routine RedrawBonusAbility(const SkillBase& skill, CharacterBase& sender, ItemRef target, MainSystem& sys) {
    const bool isRankUp = target->RedrawBonusAbility(sys, skill.GetValue(0));
    const auto& ability = target->BonusAbility ? target->BonusAbility->Ability : std::nullopt;
    sys.Message("SkillCrystal.RedrawBonusAbilityFormat",
                isRankUp ? sys.Msg().Localize("SkillCrystal.RedrawBonusAbility.GreatSuccess", {}) : std::string(),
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
    sys.Message("SkillCrystal.IncreaseUsageCountForWandFormat", name, sys.Msg().MessagePositive(added));
    co_await Seconds(1);
}

// ── for the rest of the run

Routine NoEffectDowngradeEquippedShield(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    const auto shield = sender.AsPlayer()->EquippedShield;
    if (!shield) co_return;
    shield->TemporaryAbility = Ability{AbilityType::NoEffectDowngradeEquippedShield, 100};
    sys.Message("SkillCrystal.NoEffectDowngradeEquippedShieldFormat", shield->DisplayNameWithColor(),
                ColoredAbility(*shield->TemporaryAbility));
    sys.Play(SoundEffects::EffectStatusRise);
    co_await EffectSprite::Play(Effect::Rise, sender);
}
// Values: percent more experience.
Routine ExpBonus(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    if (sender.IsStatus(StatusType::ExpBonus)) {
        sys.Message("SkillCrystal.ExpBonus.AlreadyExpBonusStatusFormat", sender.Name());
    } else {
        sys.Play(SoundEffects::EffectStatusRise);
        co_await EffectSprite::Play(Effect::Rise, sender);
        sys.Play(SoundEffects::EffectGoodness2);
        sender.ApplyStatus(StatusType::ExpBonus, {Status::MaximumEffectiveTurns, skill.GetValue(0)});
        sys.Message("SkillCrystal.ExpBonus.ApplyFormat", sender.Name(), skill.GetValue(0));
    }
    co_await Seconds(1.3f);
}

// ── traps

Routine RemoveTrap(FieldTrapRef trap, MainSystem& sys) {
    co_await Seconds(0.5f);
    sys.RemoveFieldTrap(trap);
    sys.UpdateFieldTrapVisible();
}
// Values: percent of the floor's traps.
Routine BreakTrap(const SkillBase& skill, CharacterBase&, MainSystem& sys) {
    const auto traps = sys.FieldTraps;
    const int32_t all = int32_t(traps.size());
    std::string_view outcome = "SkillCrystal.BreakTrap.NoTrap";
    if (all > 0) {
        const int32_t count = std::clamp(int32_t(skill.GetValue(0) * all / 100.0), 1, all);
        std::vector<Routine> breaks;
        for (const auto& trap : Utils::ChooseN(traps, count, sys.Random()))
            breaks.push_back(Parallel(EffectSprite::Play(Effect::Smoke, trap->Loc, sys), RemoveTrap(trap, sys)));
        sys.Play(SoundEffects::EffectBadness);
        co_await Parallel(std::move(breaks));
        outcome = count == all ? "SkillCrystal.BreakTrap.AllTrapsBroken" : "SkillCrystal.BreakTrap.SomeTrapsBroken";
    }
    sys.Message(outcome);
    co_await Seconds(1.3f);
}

constexpr SkillKind kAll[] = {
    {.Id = SkillType::CrystalWarpStairsRoom, .Use = WarpStairsRoom},
    {.Id = SkillType::CrystalStealItemAndWarp, .Use = Steps<StealItem, WarpAway>},
    {.Id = SkillType::CrystalAttackAndStealItemAndWarp, .Use = Steps<StealItem, WarpAway>},
    {.Id = SkillType::CrystalRedrawBonusAbility,
     .UseOn = RedrawBonusAbility,
     .ExecuteType = SkillExecuteType::TargetSelection},
    {.Id = SkillType::CrystalIncreaseUsageCountForWand,
     .UseOn = IncreaseUsageCountForWand,
     .ExecuteType = SkillExecuteType::TargetSelection},
    {.Id = SkillType::CrystalNoEffectDowngradeEquippedShield, .Use = NoEffectDowngradeEquippedShield},
    {.Id = SkillType::CrystalExpBonus, .Use = ExpBonus},
    {.Id = SkillType::CrystalBreakTrap, .Use = BreakTrap},
};

}  // namespace

const std::span<const SkillKind> kOtherCrystals = kAll;

}  // namespace pelmora
