#include "dungeon/actors/acts/act_item.h"
#include "dungeon/actors/acts/act_mimic.h"
#include "dungeon/actors/acts/act_trap.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

template <class T, class... Args>
void MainSystem::Do(Args&&... args) {
    AddAct(std::make_unique<T>(*_player, std::forward<Args>(args)...));
    ChangeGameState(GameState::Act);
}

// ── using

void MainSystem::ExecutePlayerUseItem(ItemRef item, ItemRef target) {
    if (!ValidateCanUseItem(*item, false)) return ChangeGameState(GameState::WaitInput);
    if (item->Skill().Kind().ExecuteType == SkillExecuteType::TargetSelection)
        return UseOnTarget(item, nullptr, target);
    if (item->CanEquip()) return Do<ActPlayerEquipItem>(item);
    if (item->IsWand()) return Do<ActPlayerUseWand>(item);
    Do<ActPlayerUseItem>(item, nullptr, nullptr);
}
void MainSystem::ExecutePlayerUseFootItem(FieldItemRef foot, ItemRef target) {
    const auto item = foot->Item;
    if (!ValidateCanUseItem(*item, false)) return ChangeGameState(GameState::WaitInput);
    if (item->Skill().Kind().ExecuteType == SkillExecuteType::TargetSelection) return UseOnTarget(item, foot, target);
    using enum ItemCategoryType;
    const bool isUsableThere = item->IsTypeAny(Food, Potion, Magic, Wand, Crystal);
    if (!isUsableThere) return ChangeGameState(GameState::WaitInput);  // it has to be picked up first
    AcquiredItem(*item);
    if (item->IsWand()) return Do<ActPlayerUseWand>(item, foot);
    Do<ActPlayerUseItem>(item, foot, nullptr);
}

// An item that needs a target asks for one, unless the command has named it.
void MainSystem::UseOnTarget(ItemRef item, FieldItemRef foot, ItemRef target) {
    if (!target) return StartCoroutine(SelectTargetAndUse(item, foot));
    if (item->HasSkill(SkillType::IdentifyItem)) return ExecutePlayerIdentifyItem(item, target, foot);
    if (foot) AcquiredItem(*item);
    Do<ActPlayerUseItem>(item, foot, target);
}
Routine MainSystem::SelectTargetAndUse(ItemRef item, FieldItemRef foot) {
    const auto target = co_await SelectedItem(item->Skill().SkillId());
    if (!target)
        ChangeGameState(GameState::WaitInput);
    else if (foot)
        Command(PlayerActType::ApplyOwnItemByFootItem, target->Id);
    else
        Command(PlayerActType::ApplyOwnItemByOwnItem, item->Id, target->Id);
}

void MainSystem::ExecutePlayerIdentifyItem(ItemRef used, ItemRef target, FieldItemRef usedFootItem) {
    if (!ValidateCanUseItem(*used, true)) return ChangeGameState(GameState::WaitInput);
    if (usedFootItem) AcquiredItem(*used);
    Do<ActPlayerIdentifyItem>(used, usedFootItem, target, false);
}
void MainSystem::ExecutePlayerIdentifyFootItem(ItemRef used, FieldItemRef target) {
    if (!ValidateCanUseItem(*used, true)) return ChangeGameState(GameState::WaitInput);
    Do<ActPlayerIdentifyItem>(used, nullptr, target->Item, true);
}

bool MainSystem::ValidateCanUseItem(const DungeonItem& item, bool isFromIdentifyCommand) {
    const auto refuse = [&](Term term, const auto&... args) {
        Message(term, args...);
        return false;
    };
    if (IsReplaying()) return true;
    const bool isMagic = item.IsType(ItemCategoryType::Magic);
    if (isMagic && _player->IsBlindness()) return refuse(RunTexts::CanNotUseMagic);
    if (_player->IsStatus(StatusType::Seal)) {
        if (isMagic && isFromIdentifyCommand) return refuse(RunTexts::CanNotUseMagic);
        constexpr std::pair<ItemCategoryType, Term> kSealed[] = {
            {ItemCategoryType::Food, RunTexts::CanNotUseFoodMessageFormat},
            {ItemCategoryType::Potion, RunTexts::CanNotUsePotionMessageFormat},
            {ItemCategoryType::Crystal, RunTexts::CanNotUseCrystalMessageFormat},
            {ItemCategoryType::Magic, RunTexts::CanNotUseMagicMessageFormat}};
        for (const auto& [type, term] : kSealed)
            if (item.IsType(type)) return refuse(term, item.DisplayNameWithColor());
    }

    const auto& weapon = _player->EquippedWeapon;
    const auto& shield = _player->EquippedShield;
    const auto canUpgrade = [&](const ItemRef& equipment, Term notEquipped) {
        if (!equipment) return item.IsUnidentified() || refuse(notEquipped);
        return equipment->CanUpgradeStrength() ||
               refuse(RunTexts::UpgradeLimitMessageFormat, equipment->DisplayNameWithColor());
    };
    switch (item.Skill().SkillId()) {
        case SkillType::UpgradeEquippedWeapon:
            return canUpgrade(weapon, RunTexts::NotEquippedWeaponMessage);
        case SkillType::UpgradeEquippedSheild:
            return canUpgrade(shield, RunTexts::NotEquippedShieldMessage);
        case SkillType::CrystalNoEffectDowngradeEquippedShield:
            if (!shield) return refuse(RunTexts::NotEquippedShieldMessage);
            return shield->GetAbilitySumValue(AbilityType::NoEffectDowngradeEquippedShield) < 100 ||
                   refuse(RunTexts::OverlappedEffectMessage);
        default:
            return true;
    }
}

// ── throwing and shooting

void MainSystem::ExecutePlayerThrowItem(ItemRef item, bool isHitFeedInReplay) {
    if (!item->IsArrow()) return Do<ActPlayerThrowItem>(item, nullptr, isHitFeedInReplay);
    const int32_t id = item->Id;
    Do<ActPlayerShoot>(_player->TakeOne(item), ShootArrowCauseType::Owned, id);
}
void MainSystem::ExecutePlayerThrowFootItem(FieldItemRef foot, bool isHitFeedInReplay) {
    const auto item = foot->Item;
    if (!item->IsArrow()) return Do<ActPlayerThrowItem>(item, foot, isHitFeedInReplay);
    const int32_t id = item->Id;
    if (item->Value() == 1) RemoveFieldItem(foot);
    Do<ActPlayerShoot>(item->Value() == 1 ? item : item->RemoveOne(*this), ShootArrowCauseType::FootPlaced, id);
}
void MainSystem::ExecutePlayerShoot() {
    const auto arrows = _player->EquippedArrow;
    if (!arrows) {
        Play(SoundEffects::EffectEmptyAction);
        return Message(RunTexts::YouAreNotEquippedWithArrows);
    }
    const int32_t id = arrows->Id;
    Do<ActPlayerShoot>(_player->TakeOne(arrows), ShootArrowCauseType::Equipped, id);
}

// ── between the bag and the floor

void MainSystem::ExecutePlayerPutItem(ItemRef item) {
    if (CanPlaceItem(_player->Loc())) return Do<ActPlayerPutItem>(item);
    Message(RunTexts::CanNotPutItem);
    ChangeGameState(GameState::WaitInput);
}
void MainSystem::ExecutePlayerSwapItem(ItemRef item, FieldItemRef foot) {
    if (foot->Item->IsMimic()) return ExecutePlayerEncounterMimic(foot);
    if (!foot->Item->IsGold()) return Do<ActPlayerSwapFootItem>(item, foot);
    Message(RunTexts::CanNotSwapGold);
    ChangeGameState(GameState::WaitInput);
}
void MainSystem::ExecutePlayerTakeFootItem(FieldItemRef foot) {
    Do<ActPlayerTakeFootItem>(foot->Item, foot);
}
void MainSystem::ExecutePlayerFireTrapByFootCommand(FieldTrapRef trap) {
    Do<ActPlayerFireTrap>(trap, true);
}
void MainSystem::ExecutePlayerEncounterMimic(FieldItemRef foot) {
    Do<ActPlayerEncounterMimic>(foot);
}

// ── after the fact

// Identifying one item identifies its whole kind.
void MainSystem::OnItemIdentifiedDirectly(int32_t itemMasterId) {
    for (const auto& thing : FieldItems)
        if (thing->Item->MasterId() == itemMasterId) thing->Item->IdentifyIndirectly();
    _player->IdentifyItemIndirectlyByMasterId(itemMasterId);
    for (const auto* enemy : _enemies)
        if (enemy->StolenItem && enemy->StolenItem->MasterId() == itemMasterId) enemy->StolenItem->IdentifyIndirectly();
}
void MainSystem::AcquiredItem(const DungeonItem& item) {
    if (!_dungeon->IsPuzzle()) AchievementRecorder.AcquiredItem(item.MasterId());
}
bool MainSystem::AddPlayerItem(ItemRef item) {
    if (!_player->AddItem(item)) return false;
    AcquiredItem(*item);
    return true;
}

// On the free cell nearest to it, at most two away.
bool MainSystem::DropItemToFloor(FieldItemRef item, Loc loc) {
    std::vector<Loc> cells;
    for (int32_t row = -2; row <= 2; row++)
        for (int32_t col = -2; col <= 2; col++) cells.push_back(loc + Loc{row, col});
    std::ranges::stable_sort(cells, {}, [&](Loc cell) { return cell.SquareDistance(loc); });
    const auto free = std::ranges::find_if(cells, [&](Loc cell) { return CanPlaceItem(cell); });
    if (free == cells.end()) {
        Message(RunTexts::LostDropItemFormat, item->Item->DisplayNameWithColor());
        RemoveFieldItem(item);
        return false;
    }
    item->Loc = *free;
    if (std::ranges::find(FieldItems, item) == FieldItems.end()) FieldItems.push_back(std::move(item));
    return true;
}
bool MainSystem::DropItemToFloor(ItemRef item, Loc loc) {
    return DropItemToFloor(FieldItemContentModel::CreateWithDiscovered(std::move(item), loc, IsPlayerBlindness()), loc);
}
bool MainSystem::DropItemToFloor(int32_t itemMasterId, int32_t value, Loc loc) {
    const auto* master = _masterGetter->FindItemMaster(itemMasterId);
    return master && DropItemToFloor(ItemFactory.CreateWithValue(*master, value), loc);
}

}  // namespace pelmora
