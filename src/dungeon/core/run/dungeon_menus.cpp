#include "dungeon/core/run/dungeon_menus.h"

#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/floor_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/key_pad.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

void DungeonMenus::Command(PlayerActType type, int32_t arg1, int32_t arg2) {
    _sys.Execute({type, _sys.Player().Dir, arg1, arg2});
}

void DungeonMenus::SubscribeMenus() {
    const auto whenIdle = [this](auto action) {
        return [this, action] {
            if (_sys.State() == GameState::WaitInput) action();
        };
    };
    _subscriptions += _sys.KeyPad().Item.Subscribe(whenIdle([this] { _sys.StartCoroutine(OnClickItemButton(false)); }));
    _subscriptions +=
        _sys.KeyPad().Crystal.Subscribe(whenIdle([this] { _sys.StartCoroutine(OnClickItemButton(true)); }));
    _subscriptions += _sys.KeyPad().Shoot.Subscribe(
        whenIdle([this] { Command(PlayerActType::ShootArrow, 0, int32_t(ShootArrowCauseType::Equipped)); }));
    _subscriptions += _sys.KeyPad().Search.Subscribe(whenIdle([this] { _sys.StartCoroutine(OnClickSearchButton()); }));
    _subscriptions +=
        _sys.KeyPad().OpenMenu.Subscribe(whenIdle([this] { _sys.StartCoroutine(ShowOtherMenuDialog()); }));
}

// ── the bag

Routine DungeonMenus::OnClickItemButton(bool isCrystal) {
    _sys.Play(SoundEffects::PlayerDisplayItemWindow);
    _sys.ChangeGameState(GameState::DisplayItemWindow);
    DungeonItemSelectionDialogResult result{.ScrollPosition = 1, .SelectedCrystalTab = isCrystal};
    while (true) {
        result = co_await _sys.Dialogs->DungeonItemSelection(_sys.Player(), result);
        if (result.Type != DungeonItemSelectionDialogResult::ResultType::SelectItem) {
            const bool isFoot = result.Type == DungeonItemSelectionDialogResult::ResultType::ShowFoot;
            if (!isFoot) co_return _sys.ChangeGameState(GameState::WaitInput);
            _sys.StopTurn(GameState::WaitInput);
            co_await ShowFootCommandWindow();
            co_return;
        }
        const auto item = result.SelectedItem;
        const auto action = co_await _sys.Dialogs->DungeonItemOperation(
            _sys.Player(), item, false, [this] { return FindFieldItem(_sys.Player().Loc(), _sys); });
        if (action != ItemActionType::Close) co_return ExecutePlayerItemAction(action, item);
    }
}
void DungeonMenus::ExecutePlayerItemAction(ItemActionType action, ItemRef item) {
    switch (action) {
        case ItemActionType::Use:
            return Command(PlayerActType::UseOwnItem, item->Id);
        case ItemActionType::Throw:
            return Command(PlayerActType::ThrowOwnItem, item->Id);
        case ItemActionType::Put:
            return Command(PlayerActType::PutOwnItem, item->Id);
        case ItemActionType::Exchange:
            return Command(PlayerActType::SwapFootItem, item->Id);
        case ItemActionType::Identify:
            return Command(PlayerActType::IdentifyOwnItemByOwnItem, _sys.Player().FindItem(SkillType::IdentifyItem)->Id,
                           item->Id);
        default:
            return;
    }
}

// ── what is underfoot

Routine DungeonMenus::OnClickSearchButton() {
    if (!co_await ShowFootCommandWindow()) _sys.Play(SoundEffects::EffectEmptyAction);
}
RoutineOf<bool> DungeonMenus::ShowFootCommandWindow() {
    if (_sys.State() != GameState::WaitInput && _sys.State() != GameState::DisplayDialog) co_return false;
    const Loc loc = _sys.Player().Loc();
    if (const auto item = FindFieldItem(loc, _sys)) {
        item->IsChecked = true;
        _sys.ChangeGameState(GameState::DisplayFootItemCommandWindow);
        const auto action =
            co_await _sys.Dialogs->DungeonItemOperation(_sys.Player(), item->Item, true, [item] { return item; });
        ExecutePlayerFootItemAction(action, item);
        co_return true;
    }
    if (const auto trap = FindFieldTrap(loc, _sys); trap && (trap->Sprite.Visible() || trap->IsDiscovered)) {
        _sys.ChangeGameState(GameState::DisplayFootTrapCommandWindow);
        if (co_await _sys.Dialogs->DungeonTrapOperation(trap) == TrapActionType::Fire)
            Command(PlayerActType::FireTrapByFootCommand);
        else
            _sys.ChangeGameState(GameState::WaitInput);
        co_return true;
    }
    if (loc == _sys.Floor().StairsLoc() && _sys.Floor().IsStairsVisible()) {
        _sys.ChangeGameState(GameState::ConfirmStairsDialog);
        co_await _sys.Floors->ConfirmDownStairsIterator(GameState::WaitInput);
        co_return true;
    }
    _sys.Message(RunTexts::ThereIsNothingOnYourFeet);
    co_return false;
}
void DungeonMenus::ExecutePlayerFootItemAction(ItemActionType action, FieldItemRef foot) {
    if (action == ItemActionType::Close) return _sys.ChangeGameState(GameState::WaitInput);
    if (foot->Item->IsMimic()) return Command(PlayerActType::EncounterMimic, foot->Item->Id);
    switch (action) {
        case ItemActionType::Use:
            return Command(PlayerActType::UseFootItem);
        case ItemActionType::Throw:
            return Command(PlayerActType::ThrowFootItem);
        case ItemActionType::Take:
            return Command(PlayerActType::TakeFootItem);
        case ItemActionType::Exchange:
            return _sys.StartCoroutine(ShowSwapItemDialog(foot));
        case ItemActionType::Identify:
            return Command(PlayerActType::IdentifyFootItemByOwnItem,
                           _sys.Player().FindItem(SkillType::IdentifyItem)->Id);
        default:
            return;
    }
}
Routine DungeonMenus::ShowSwapItemDialog(FieldItemRef foot) {
    const auto item = co_await _sys.Dialogs->DungeonTargetItemSelection(
        DungeonItemOperationMode::Normal, foot->Item->IsCrystal() ? _sys.Player().Crystals() : _sys.Player().Items(),
        [this](const DungeonItem& other) { return _sys.Player().IsEquipItem(other); });
    if (item)
        Command(PlayerActType::SwapFootItem, item->Id);
    else
        _sys.ChangeGameState(GameState::WaitInput);
}

// ── what works on another item

namespace {

bool IsEquipment(const DungeonItem& item) {
    return item.IsTypeAny(ItemCategoryType::Weapon, ItemCategoryType::Shield);
}
constexpr struct TargetSelection {
    SkillType Skill;
    DungeonItemOperationMode Mode;
    Term NoneTerm;  // when nothing fits
    bool (*IsFitting)(const DungeonItem&, const MainSystem&);
    bool IsConfirmed = false;
} kTargetSelections[] = {
    {SkillType::IdentifyItem, DungeonItemOperationMode::IdentifyItem, RunTexts::YouDoNotHaveUnidentifiedItem,
     [](const DungeonItem& item, const MainSystem&) {
         using enum ItemCategoryType;
         return item.IsUnidentified() && item.IsTypeAny(Weapon, Shield, Wand, Accessory, Potion, Magic);
     }},
    {SkillType::RemoveCurse, DungeonItemOperationMode::RemoveCurse, RunTexts::YouDoNotHaveCursedItem,
     [](const DungeonItem& item, const MainSystem&) { return item.IsCursed && !item.IsUnidentified(); }},
    {SkillType::RepairEquipment, DungeonItemOperationMode::RepairEquipment, RunTexts::YouDoNotHaveCursedItem,
     [](const DungeonItem& item, const MainSystem&) {
         return IsEquipment(item) && item.Value() < 0 && !item.IsUnidentified();
     }},
    {SkillType::CrystalRedrawBonusAbility, DungeonItemOperationMode::RedrawBonusAbility,
     RunTexts::YouDoNotHaveAvailableShuffleItem,
     [](const DungeonItem& item, const MainSystem&) { return item.BonusAbility && !item.IsUnidentified(); }, true},
    {SkillType::CrystalIncreaseUsageCountForWand, DungeonItemOperationMode::IncreaseUsageCountForWand,
     RunTexts::YouDoNotHaveTargetedWand,
     [](const DungeonItem& item, const MainSystem& sys) {
         return item.IsWand() && item.Value() < sys.DungeonSettingMaster().IncreaseUpperLimit;
     },
     true},
};

// Identifying one potion or scroll identifies its whole kind, so each kind is listed once.
std::vector<ItemRef> CollectTargets(const TargetSelection& selection, const MainSystem& sys) {
    std::vector<ItemRef> targets;
    for (const auto& item : sys.Player().Items()) {
        const bool isOfKindOnly = selection.Skill == SkillType::IdentifyItem &&
                                  item->IsTypeAny(ItemCategoryType::Potion, ItemCategoryType::Magic);
        const bool isThere = isOfKindOnly && std::ranges::any_of(targets, [&](const ItemRef& other) {
                                 return other->MasterId() == item->MasterId();
                             });
        if (!isThere && selection.IsFitting(*item, sys)) targets.push_back(item);
    }
    return targets;
}

}  // namespace

RoutineOf<ItemRef> DungeonMenus::SelectedItem(SkillType skill) {
    const auto* selection = std::ranges::find(kTargetSelections, skill, &TargetSelection::Skill);
    if (selection == std::end(kTargetSelections)) co_return nullptr;
    const auto targets = CollectTargets(*selection, _sys);
    if (targets.empty() && skill == SkillType::IdentifyItem) {
        _sys.Message(selection->NoneTerm);
        co_return nullptr;
    }
    if (targets.empty()) {
        co_await _sys.Tell(selection->NoneTerm);
        co_return nullptr;
    }
    for (;;) {
        const auto item = co_await _sys.Dialogs->DungeonTargetItemSelection(selection->Mode, targets, {});
        if (!item || !selection->IsConfirmed) co_return item;
        if (co_await _sys.Dialogs->DungeonItemOperation(selection->Mode, _sys.Player(), item) == ItemActionType::Use)
            co_return item;
    }
}

Routine DungeonMenus::SelectTargetAndUse(ItemRef item, FieldItemRef foot) {
    const auto target = co_await SelectedItem(item->Skill().SkillId());
    if (!target)
        _sys.ChangeGameState(GameState::WaitInput);
    else if (foot)
        Command(PlayerActType::ApplyOwnItemByFootItem, target->Id);
    else
        Command(PlayerActType::ApplyOwnItemByOwnItem, item->Id, target->Id);
}

// ── everything else

Routine DungeonMenus::ShowOtherMenuDialog() {
    _sys.ChangeGameState(GameState::DisplayDialog);
    const auto entry = co_await _sys.Dialogs->DungeonMenu(_sys.Dungeon().IsTutorial(), _sys.Dungeon().IsPuzzle());
    if (!entry || !co_await ShowMenuEntry(*entry)) _sys.ChangeGameState(GameState::WaitInput);
}

// True when the entry has led to another game state itself.
RoutineOf<bool> DungeonMenus::ShowMenuEntry(DungeonMenuType entry) {
    switch (entry) {
        case DungeonMenuType::ShowFoot:
            if (co_await ShowFootCommandWindow()) co_return true;
            co_await Until([this] {
                return !_sys.KeyPad().IsAttackPressed();
            });  // the key that chose the entry must not also attack
            break;
        case DungeonMenuType::ShowStatus: {
            const auto& exps = _sys.MasterGetter().PlayerExpTable();
            const int32_t level = _sys.Player().Level;
            const int32_t nextExp =
                level < exps.PlayerMaxLevel() ? exps.GetExpRequiredToLevel(level + 1) - _sys.Player().Exp() : 0;
            co_await _sys.Dialogs->DungeonCharacterStatus(_sys.Player(), _sys.Dungeon().DungeonTurnCount - 1, nextExp,
                                                          _sys.PlayTimer);
            break;
        }
        case DungeonMenuType::ShowMessageHistory: {
            const auto& messages = _sys.Msg().Messages();
            co_await _sys.Dialogs->DungeonMessageHistory({messages.rbegin(), messages.rend()});
            break;
        }
        case DungeonMenuType::ShowSettings:
            co_await _sys.Dialogs->DungeonSetting();
            break;
        case DungeonMenuType::ShowEnemyGallery:
            co_await _sys.Dialogs->GallerySelection(GalleryMasterType::Enemy, _sys.AchievementRecorder);
            break;
        case DungeonMenuType::ShowItemGallery:
            co_await _sys.Dialogs->GallerySelection(GalleryMasterType::Item, _sys.AchievementRecorder);
            break;
        case DungeonMenuType::ShowEquipmentGallery:
            co_await _sys.Dialogs->GallerySelection(GalleryMasterType::Equipment, _sys.AchievementRecorder);
            break;
        case DungeonMenuType::ShowDungeonInterruption:
            if (!co_await _sys.Ask(RunTexts::ConfirmInterruption)) break;
            _sys.QuitDungeon(true);
            co_return true;
        case DungeonMenuType::ShowDungeonGiveUp:
            if (!co_await ConfirmGiveUp()) break;
            _sys.GiveUpDungeon();
            co_return true;
        case DungeonMenuType::RestartPuzzleFloor:
            if (!co_await _sys.Ask(RunTexts::ConfirmRestartPuzzleFloor)) break;
            _sys.MoveNextFloor(_sys.Dungeon().FloorNumber);
            co_return true;
    }
    co_return false;
}

// Asks twice, except in a puzzle.
RoutineOf<bool> DungeonMenus::ConfirmGiveUp() {
    const auto warn = [this](Term term) {
        return _sys.ShowBox(_sys.Msg().Localize(term, {}), CommonDialogMode::DangerCancel);
    };
    if (_sys.Dungeon().IsPuzzle()) co_return co_await warn(RunTexts::ConfirmGiveUpPuzzle);
    if (!co_await warn(_sys.Dungeon().IsBossRush() ? RunTexts::ConfirmGiveUpBossRush : RunTexts::ConfirmGiveUp))
        co_return false;
    co_return co_await warn(RunTexts::ConfirmGiveUpAgain);
}

}  // namespace pelmora
