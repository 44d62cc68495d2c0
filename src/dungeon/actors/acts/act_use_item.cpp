#include "dungeon/actors/acts/act_item.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/view/motion.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/lottery.h"
#include "masterdata/skill_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

// ── shared steps

Routine ActPlayerItemBase::RefuseCursedEquipment(MainSystem& sys) {
    sys.Play(SoundEffects::PlayerEquipmentCursed);
    sys.Msg().CursedEquipmentItemAction();
    co_await Seconds(0.7f);
}

bool ActPlayerItemBase::RevealUnidentifiedItem(MainSystem& sys, std::string_view oldName) {
    const bool isKindKnown = Item->IsType(ItemCategoryType::Accessory) &&
                             Item->IdentificationState == ItemIdentificationState::IdentifiedIndirectly;
    const auto alias = Item->DisplayNameWithColor();
    Player.IdentifyItemDirectly(*Item);
    if (isKindKnown) return false;
    if (oldName.empty())
        sys.Msg().IdentifyItem(alias, *Item);
    else
        sys.Msg().IdentifyItem(alias, oldName);
    return true;
}

// The enemy that dropped the crystal rises above the player.
Routine ActPlayerItemBase::ActionUseEnemyCrystal() {
    const bool isBlow =
        Item->HasSkill(SkillType::CrystalAttackFront1) || Item->HasSkill(SkillType::CrystalAttackFront3);
    Player.View().DeactivateStatusIcon();
    co_await Player.View().EnemyCrystal(Item->Value(), Player.Dir, Player.ActualPosition(), isBlow);
    Player.View().ActivateStatusIcon();
}
Routine ActPlayerItemBase::AnimUseItem() {
    if (Item->HasSkill(SkillType::EscapeDungeon)) Player.Dir = Dir::S;  // faces the viewer before leaving
    switch (Item->Type()) {
        case ItemCategoryType::Food:
            return Player.ActionEat();
        case ItemCategoryType::Potion:
            return Player.ActionDrink(Item->HasSkill(SkillType::FrontLineDamage));
        case ItemCategoryType::Magic:
            return Player.Action(Motion::Read);
        case ItemCategoryType::Crystal:
            return ActionUseEnemyCrystal();
        default:
            return {};
    }
}

// ── using

namespace {
SoundEffects GetUseSound(ItemCategoryType type) {
    switch (type) {
        case ItemCategoryType::Food:
            return SoundEffects::PlayerEating;
        case ItemCategoryType::Potion:
            return SoundEffects::PlayerSwallowing;
        case ItemCategoryType::Magic:
            return SoundEffects::PlayerMagic;
        case ItemCategoryType::Crystal:
            return SoundEffects::CrystalInvoke;
        default:
            return SoundEffects::None;
    }
}
}  // namespace

ActPlayerUseItem::ActPlayerUseItem(pelmora::Player& player, ItemRef item, FieldItemRef foot, ItemRef target)
    : ActPlayerItemBase(player, std::move(item), std::move(foot)), _target(std::move(target)) {
    Escape = Item->Skill().EscapeType();
}

Routine ActPlayerUseItem::Run(MainSystem& sys) {
    if (Foot) RemoveFieldItem(Foot, sys);
    sys.Msg().UseItem(*Item);
    sys.Play(GetUseSound(Item->Type()));
    Player.ClearSealing(ToSealType(Item->Type()));
    co_await AnimUseItem();

    const bool isPotion = Item->IsType(ItemCategoryType::Potion);
    if (isPotion) Player.IncreaseSatiety(sys.DungeonSettingMaster().PlayerSatietyIncreaseValueByPotion);
    if ((isPotion || Item->IsType(ItemCategoryType::Magic)) && Item->IsUnidentified()) {
        RevealUnidentifiedItem(sys);
        co_await Seconds(0.45f);
    }
    co_await (_target ? Item->Skill().Use(Player, _target, sys) : Item->Skill().Use(Player, sys));
    co_await RandomEffect(sys);
}

// The side effect that food has on some characters.
Routine ActPlayerUseItem::RandomEffect(MainSystem& sys) {
    if (!Item->IsType(ItemCategoryType::Food) || Item->HasAbility(AbilityType::BreadSkillSuppression) ||
        !Player.HasAbility(AbilityType::RandomEffect))
        co_return;
    std::vector<SkillBase> skills;
    std::vector<int32_t> weights;
    for (const auto& entry : Player.Master().SkillEntries) {
        const SkillBase skill(entry.Skill, {.Type = SkillOwnerType::Item, .Item = &Item->Master()});
        if (entry.Probability < 1 || !skill.IsEffective(Player)) continue;
        skills.push_back(skill);
        weights.push_back(entry.Probability);
    }
    if (skills.empty()) co_return;
    co_await skills[std::size_t(ChooseWithProbability(weights, sys.Random()))].Use(Player, sys);
}

void ActPlayerUseItem::OnFinished(MainSystem& sys) {
    if (!Foot) Player.RemoveItem(*Item);
    ActPlayerItemBase::OnFinished(sys);
}
PlayerActRecord ActPlayerUseItem::ToPlayerActRecord() const {
    using enum PlayerActType;
    if (!_target) return ActPlayerItemBase::ToPlayerActRecord();
    return Foot ? Record(ApplyOwnItemByFootItem, _target->Id) : Record(ApplyOwnItemByOwnItem, Item->Id, _target->Id);
}

// ── identifying

ActPlayerIdentifyItem::ActPlayerIdentifyItem(pelmora::Player& player, ItemRef item, FieldItemRef foot, ItemRef target,
                                             bool isTargetFoot)
    : ActPlayerItemBase(player, std::move(item), std::move(foot)),
      _target(std::move(target)),
      _isTargetFoot(isTargetFoot) {
    Player.ClearSealing(ToSealType(Item->Type()));
}
Routine ActPlayerIdentifyItem::Run(MainSystem& sys) {
    sys.Msg().UseItem(*Item);
    if (Foot) Foot->Visible = false;
    sys.Play(SoundEffects::PlayerMagic);
    co_await AnimUseItem();
    const auto alias = _target->DisplayNameWithColor();
    sys.Play(SoundEffects::EffectGoodness2);
    Player.IdentifyItemDirectly(*_target);
    Player.IdentifyItemDirectly(*Item);
    sys.Msg().IdentifyItem(alias, *_target);
    co_await Seconds(1);
}
void ActPlayerIdentifyItem::OnFinished(MainSystem& sys) {
    ActPlayerItemBase::OnFinished(sys);
    if (Foot)
        RemoveFieldItem(Foot, sys);
    else
        Player.RemoveItem(*Item);
}
PlayerActRecord ActPlayerIdentifyItem::ToPlayerActRecord() const {
    using enum PlayerActType;
    if (_isTargetFoot) return Record(IdentifyFootItemByOwnItem, Item->Id);
    return Foot ? Record(IdentifyOwnItemByFootItem, _target->Id)
                : Record(IdentifyOwnItemByOwnItem, Item->Id, _target->Id);
}

}  // namespace pelmora
