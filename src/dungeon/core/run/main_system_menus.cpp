// What the buttons beside the floor open. Each menu ends in a command or where it began; no turn passes in it.
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/key_pad.h"
#include "masterdata/skill_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

void MainSystem::SubscribeMenus() {
    // The state is tested when the button is pressed, not when it is subscribed. A press during a
    // menu, an animation or another state is dropped, not kept for later.
    const auto whenIdle = [this](auto action) {
        return [this, action] {
            if (_gameState == GameState::WaitInput) action();
        };
    };
    _menuSubscriptions += _keyPad->Item.Subscribe(whenIdle([this] { StartCoroutine(OnClickItemButton(false)); }));
    _menuSubscriptions += _keyPad->Crystal.Subscribe(whenIdle([this] { StartCoroutine(OnClickItemButton(true)); }));
    // Shooting needs no dialog, so this button gives its command at once while the others start a
    // coroutine.
    _menuSubscriptions += _keyPad->Shoot.Subscribe(
        whenIdle([this] { Command(PlayerActType::ShootArrow, 0, int32_t(ShootArrowCauseType::Equipped)); }));
    _menuSubscriptions += _keyPad->Search.Subscribe(whenIdle([this] { StartCoroutine(OnClickSearchButton()); }));
    _menuSubscriptions += _keyPad->OpenMenu.Subscribe(whenIdle([this] { StartCoroutine(ShowOtherMenuDialog()); }));
}

// ── the bag

Routine MainSystem::OnClickItemButton(bool isCrystal) {
    Play(SoundEffects::PlayerDisplayItemWindow);
    ChangeGameState(GameState::DisplayItemWindow);
    // Closing the operation dialog comes back to this loop, which reopens the list at the scroll
    // position and tab kept from the last result. Any other action leaves the loop with its
    // command.
    for (float scrollPosition = 1;;) {
        const auto result = co_await Dialogs->DungeonItemSelection(*_player, isCrystal, scrollPosition);
        if (result.Type != DungeonItemSelectionDialogResult::ResultType::SelectItem) {
            const bool isFoot = result.Type == DungeonItemSelectionDialogResult::ResultType::ShowFoot;
            if (!isFoot) co_return ChangeGameState(GameState::WaitInput);
            // ShowFootCommandWindow refuses to open in DisplayItemWindow, so the state has to go
            // back first. It also means that nothing more is to be done when there is nothing
            // underfoot: the game is already waiting for input.
            _gameState = GameState::WaitInput;
            co_await ShowFootCommandWindow();
            co_return;
        }
        scrollPosition = result.ScrollPosition;
        isCrystal = result.SelectedCrystalTab;
        const auto item = result.SelectedItem;
        // The false marks an item from the bag; ShowFootCommandWindow passes true for one on the
        // floor. The lambda looks up the floor item when it is called, so it gives what lies there
        // at that moment.
        const auto action = co_await Dialogs->DungeonItemOperation(*_player, item, false,
                                                                   [this] { return FindFieldItem(_player->Loc()); });
        if (action != ItemActionType::Close) co_return ExecutePlayerItemAction(action, item);
    }
}
// Commands name the item by its Id and not by its place in the bag, so sorting the bag does not
// change what a command refers to.
void MainSystem::ExecutePlayerItemAction(ItemActionType action, ItemRef item) {
    switch (action) {
        case ItemActionType::Use:
            return Command(PlayerActType::UseOwnItem, item->Id);
        case ItemActionType::Throw:
            return Command(PlayerActType::ThrowOwnItem, item->Id);
        case ItemActionType::Put:
            return Command(PlayerActType::PutOwnItem, item->Id);
        case ItemActionType::Exchange:
            return Command(PlayerActType::SwapFootItem, item->Id);
        // Two ids are sent: first the item that identifies, then the item it is used on.
        case ItemActionType::Identify:
            return Command(PlayerActType::IdentifyOwnItemByOwnItem, _player->FindItem(SkillType::IdentifyItem)->Id,
                           item->Id);
        default:
            return;
    }
}

// ── what is underfoot

Routine MainSystem::OnClickSearchButton() {
    if (!co_await ShowFootCommandWindow()) Play(SoundEffects::EffectEmptyAction);
}
// The result is true when something underfoot was handled; the state has then been moved on by a
// command, by a dialog or back to WaitInput. False leaves the state as it was, and the caller must
// deal with it. An item goes before a trap, and a trap before the stairs.
RoutineOf<bool> MainSystem::ShowFootCommandWindow() {
    // DisplayDialog is accepted because the other menu calls this while its own state is still
    // set.
    if (_gameState != GameState::WaitInput && _gameState != GameState::DisplayDialog) co_return false;
    const Loc loc = _player->Loc();
    if (const auto item = FindFieldItem(loc)) {
        item->IsChecked = true;
        ChangeGameState(GameState::DisplayFootItemCommandWindow);
        // An item picked here goes through ExecutePlayerFootItemAction, since its commands differ
        // from those for the bag: Use becomes UseFootItem and carries no item id.
        const auto action = co_await Dialogs->DungeonItemOperation(*_player, item->Item, true, [item] { return item; });
        ExecutePlayerFootItemAction(action, item);
        co_return true;
    }
    // A trap that is neither visible nor discovered is passed over. The search then ends as it
    // would on an empty cell, so it does not give the trap away.
    if (const auto trap = FindFieldTrap(loc); trap && (trap->Sprite.Visible() || trap->IsDiscovered)) {
        ChangeGameState(GameState::DisplayFootTrapCommandWindow);
        if (co_await Dialogs->DungeonTrapOperation(trap) == TrapActionType::Fire)
            Command(PlayerActType::FireTrapByFootCommand);
        else
            ChangeGameState(GameState::WaitInput);
        co_return true;
    }
    if (loc == _floor->StairsLoc() && _floor->IsStairsVisible()) {
        ChangeGameState(GameState::ConfirmStairsDialog);
        co_await ConfirmDownStairsIterator(GameState::WaitInput);
        co_return true;
    }
    Message(RunTexts::ThereIsNothingOnYourFeet);
    co_return false;
}
// Close is tested before the mimic, so backing out does not wake it. Any other choice does: Take
// on a mimic sends EncounterMimic, not TakeFootItem.
void MainSystem::ExecutePlayerFootItemAction(ItemActionType action, FieldItemRef foot) {
    if (action == ItemActionType::Close) return ChangeGameState(GameState::WaitInput);
    if (foot->Item->IsMimic()) return Command(PlayerActType::EncounterMimic, foot->Item->Id);
    switch (action) {
        case ItemActionType::Use:
            return Command(PlayerActType::UseFootItem);
        case ItemActionType::Throw:
            return Command(PlayerActType::ThrowFootItem);
        case ItemActionType::Take:
            return Command(PlayerActType::TakeFootItem);
        case ItemActionType::Exchange:
            // An exchange needs a second choice, which takes a coroutine of its own. The command,
            // or the return to WaitInput, comes from there.
            return StartCoroutine(ShowSwapItemDialog(foot));
        case ItemActionType::Identify:
            return Command(PlayerActType::IdentifyFootItemByOwnItem, _player->FindItem(SkillType::IdentifyItem)->Id);
        default:
            return;
    }
}
// A crystal is exchanged against the player's crystals and any other item against the ordinary
// items, so the two lists don't mix.
Routine MainSystem::ShowSwapItemDialog(FieldItemRef foot) {
    const auto item = co_await Dialogs->DungeonTargetItemSelection(
        DungeonItemOperationMode::Normal, foot->Item->IsCrystal() ? _player->Crystals() : _player->Items(),
        [this](const DungeonItem& other) { return _player->IsEquipItem(other); });
    if (item)
        Command(PlayerActType::SwapFootItem, item->Id);
    else
        ChangeGameState(GameState::WaitInput);
}

// ── what works on another item

namespace {

bool IsEquipment(const DungeonItem& item) {
    return item.IsTypeAny(ItemCategoryType::Weapon, ItemCategoryType::Shield);
}
// One row for each skill that needs a target: how the dialog behaves, what is said when nothing
// fits, and the test an item must pass. The lambdas capture nothing, so they can be plain function
// pointers in a constexpr table; what they need of the game comes in through the MainSystem
// argument. A new skill of this kind needs a row here, or SelectedItem gives null for it.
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
         // Categories missing from this list are not offered even while unidentified.
         return item.IsUnidentified() && item.IsTypeAny(Weapon, Shield, Wand, Accessory, Potion, Magic);
     }},
    {SkillType::RemoveCurse, DungeonItemOperationMode::RemoveCurse, RunTexts::YouDoNotHaveCursedItem,
     [](const DungeonItem& item, const MainSystem&) { return item.IsCursed && !item.IsUnidentified(); }},
    {SkillType::RepairEquipment, DungeonItemOperationMode::RepairEquipment, RunTexts::YouDoNotHaveCursedItem,
     [](const DungeonItem& item, const MainSystem&) {
         // Repair is for a value below zero: equipment at -1 is listed, at 0 it is not. An
         // unidentified piece is left out, so the list does not reveal that its value is negative.
         return IsEquipment(item) && item.Value() < 0 && !item.IsUnidentified();
     }},
    {SkillType::CrystalRedrawBonusAbility, DungeonItemOperationMode::RedrawBonusAbility,
     RunTexts::YouDoNotHaveAvailableShuffleItem,
     [](const DungeonItem& item, const MainSystem&) { return item.BonusAbility && !item.IsUnidentified(); }, true},
    {SkillType::CrystalIncreaseUsageCountForWand, DungeonItemOperationMode::IncreaseUsageCountForWand,
     RunTexts::YouDoNotHaveTargetedWand,
     [](const DungeonItem& item, const MainSystem& sys) {
         // A wand that has reached the limit drops out. With a limit of 10, one at 9 is offered
         // and one at 10 is not.
         return item.IsWand() && item.Value() < sys.DungeonSettingMaster().IncreaseUpperLimit;
     },
     true},
};

// Identifying one potion or scroll identifies its whole kind, so each kind is listed once.
std::vector<ItemRef> CollectTargets(const TargetSelection& selection, const MainSystem& sys) {
    std::vector<ItemRef> targets;
    for (const auto& item : sys.Player().Items()) {
        // Weapons, shields, wands and accessories are listed singly even when they share a master
        // id. For other skills this is false, so two potions of one kind can both appear.
        const bool isOfKindOnly = selection.Skill == SkillType::IdentifyItem &&
                                  item->IsTypeAny(ItemCategoryType::Potion, ItemCategoryType::Magic);
        // The search covers what has been taken so far, not the whole bag. Three fitting potions
        // of one kind give one entry, the first in bag order, and an item that failed the test
        // does not keep a later one of its kind out.
        const bool isThere = isOfKindOnly && std::ranges::any_of(targets, [&](const ItemRef& other) {
                                 return other->MasterId() == item->MasterId();
                             });
        if (!isThere && selection.IsFitting(*item, sys)) targets.push_back(item);
    }
    return targets;
}

}  // namespace

// Null means that no item is to be used: the skill has no row, nothing fits, or the player closed
// the list. A caller has to test for it before using the result.
RoutineOf<ItemRef> MainSystem::SelectedItem(SkillType skill) {
    const auto* selection = std::ranges::find(kTargetSelections, skill, &TargetSelection::Skill);
    if (selection == std::end(kTargetSelections)) co_return nullptr;
    const auto targets = CollectTargets(*selection, *this);
    // For identification the text goes to the message log and the coroutine ends at once. For the
    // other skills Tell is awaited, so the result comes after it has finished.
    if (targets.empty() && skill == SkillType::IdentifyItem) {
        Message(selection->NoneTerm);
        co_return nullptr;
    }
    if (targets.empty()) {
        co_await Tell(selection->NoneTerm);
        co_return nullptr;
    }
    for (;;) {
        // The targets were collected once before the loop, so backing out of the confirmation
        // shows the same list again. Rows without IsConfirmed return the first choice directly,
        // and a closed list returns null in both cases.
        const auto item = co_await Dialogs->DungeonTargetItemSelection(selection->Mode, targets, {});
        if (!item || !selection->IsConfirmed) co_return item;
        if (co_await Dialogs->DungeonItemOperation(selection->Mode, *_player, item) == ItemActionType::Use)
            co_return item;
    }
}

// ── everything else

Routine MainSystem::ShowOtherMenuDialog() {
    ChangeGameState(GameState::DisplayDialog);
    const auto entry = co_await Dialogs->DungeonMenu(_dungeon->IsTutorial(), _dungeon->IsPuzzle());
    // WaitInput is restored here for a closed menu and for entries that return false. An entry
    // that returns true has set the next state itself, and overwriting it would let the player act
    // in the middle of it.
    if (!entry || !co_await ShowMenuEntry(*entry)) ChangeGameState(GameState::WaitInput);
}

// True when the entry has led to another game state itself.
RoutineOf<bool> MainSystem::ShowMenuEntry(DungeonMenuType entry) {
    switch (entry) {
        case DungeonMenuType::ShowFoot:
            // With nothing underfoot the state is still DisplayDialog, so this entry falls through
            // to false and the caller restores WaitInput.
            if (co_await ShowFootCommandWindow()) co_return true;
            co_await Until(
                [this] { return !_keyPad->IsAttackPressed(); });  // the key that chose the entry must not also attack
            break;
        case DungeonMenuType::ShowStatus: {
            const auto& exps = _masterGetter->PlayerExpTable();
            const int32_t level = _player->Level;
            // What is still missing to the next level: with 120 required and 95 gained, 25 is
            // shown. At the top level there is no next entry to ask for, so it is 0.
            const int32_t nextExp =
                level < exps.PlayerMaxLevel() ? exps.GetExpRequiredToLevel(level + 1) - _player->Exp() : 0;
            co_await Dialogs->DungeonCharacterStatus(*_player, _dungeon->DungeonTurnCount - 1, nextExp, _playTimer);
            break;
        }
        case DungeonMenuType::ShowMessageHistory: {
            const auto& messages = _messageManager.Messages();
            // The copy is built from reverse iterators, so the message stored last is shown first.
            co_await Dialogs->DungeonMessageHistory({messages.rbegin(), messages.rend()});
            break;
        }
        case DungeonMenuType::ShowSettings:
            co_await Dialogs->DungeonSetting();
            break;
        case DungeonMenuType::ShowEnemyGallery:
            co_await Dialogs->GallerySelection(GalleryMasterType::Enemy, AchievementRecorder);
            break;
        case DungeonMenuType::ShowItemGallery:
            co_await Dialogs->GallerySelection(GalleryMasterType::Item, AchievementRecorder);
            break;
        case DungeonMenuType::ShowEquipmentGallery:
            co_await Dialogs->GallerySelection(GalleryMasterType::Equipment, AchievementRecorder);
            break;
        case DungeonMenuType::ShowDungeonInterruption:
            // A refused question breaks out to the false at the end, which takes the player back
            // to the floor. The entries below handle their questions the same way.
            if (!co_await Ask(RunTexts::ConfirmInterruption)) break;
            QuitDungeon(true);
            co_return true;
        case DungeonMenuType::ShowDungeonGiveUp:
            if (!co_await ConfirmGiveUp()) break;
            GiveUpDungeon();
            co_return true;
        case DungeonMenuType::RestartPuzzleFloor:
            if (!co_await Ask(RunTexts::ConfirmRestartPuzzleFloor)) break;
            // The number passed is that of the present floor, so the puzzle begins again without
            // advancing.
            MoveNextFloor(_dungeon->FloorNumber);
            co_return true;
    }
    co_return false;
}

// Asks twice, except in a puzzle.
RoutineOf<bool> MainSystem::ConfirmGiveUp() {
    const auto warn = [this](Term term) {
        return ShowBox(_messageManager.Localize(term, {}), CommonDialogMode::DangerCancel);
    };
    // A puzzle has a text of its own and no second question.
    if (_dungeon->IsPuzzle()) co_return co_await warn(RunTexts::ConfirmGiveUpPuzzle);
    // Refusing the first warning ends it here. Boss rush differs in the first text; the second
    // warning is the same for both.
    if (!co_await warn(_dungeon->IsBossRush() ? RunTexts::ConfirmGiveUpBossRush : RunTexts::ConfirmGiveUp))
        co_return false;
    co_return co_await warn(RunTexts::ConfirmGiveUpAgain);
}

}  // namespace pelmora
