// A replay gives its recorded commands to Execute, as the player does.
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/main_system.h"
#include "savedata/player_act_type.h"

namespace pelmora {

void MainSystem::ExecuteReplay() {
    auto& records = ReplayManager.ReplayRecords();
    if (!records.HasNext()) return StartCoroutine(TerminateReplay());
    // The record is copied, since the coroutine below still needs it after this call has returned.
    const auto record = records.Next();
    // A sort has no record of its own but is marked on the command that followed it, so it has to
    // be repeated before that command.
    if (record.ItemSorted) _player->SortItems();
    if (const auto used = FindReplayedItem(record)) return StartCoroutine(ExecuteReplay(record, used));
    Execute(record);
    // The command was ignored: the run has diverged from the recording.
    if (_gameState == GameState::ReplayWaiting) StartCoroutine(TerminateReplay());
}

// The viewer sees what is chosen before it is used.
Routine MainSystem::ExecuteReplay(PlayerActRecord record, ItemRef used) {
    _player->PlayWalk(record.Dir);
    co_await ShowItemsInReplay(std::move(used));
    Execute(record);
    // The same test for an ignored command as in the direct path, made here because the command
    // ran later.
    if (_gameState == GameState::ReplayWaiting) co_await TerminateReplay();
}
// None: nothing was chosen from a list.
ItemRef MainSystem::FindReplayedItem(const PlayerActRecord& record) const {
    // Arg1 is looked up as an item id whatever the type is; the switch then decides whether the
    // result means anything.
    const auto own = _player->GetItem(record.Arg1);
    const auto foot = FindFieldItem(_player->Loc());
    switch (record.Type) {
        case PlayerActType::UseOwnItem:
        case PlayerActType::ApplyOwnItemByOwnItem:
            // Putting equipment on is carried out without showing the list; using a potion is
            // shown.
            return own && own->CanEquip() ? nullptr : own;
        case PlayerActType::ThrowOwnItem:
        case PlayerActType::ThrowOwnItem2:
        case PlayerActType::IdentifyOwnItemByOwnItem:
        case PlayerActType::IdentifyFootItemByOwnItem:
            return own;
        case PlayerActType::UseFootItem:
        case PlayerActType::ApplyOwnItemByFootItem:
        case PlayerActType::ThrowFootItem:
        case PlayerActType::ThrowFootItem2:
        case PlayerActType::IdentifyOwnItemByFootItem:
            return foot ? foot->Item : nullptr;
        default:
            return nullptr;
    }
}
Task<> MainSystem::ShowItemsInReplay(ItemRef used) {
    const auto foot = FindFieldItem(_player->Loc());
    // With nothing to list there is no dialog, and the finished task lets the caller go on without
    // waiting.
    if (!foot && _player->Items().empty() && _player->Crystals().empty()) return CompletedTask();
    return Dialogs->DungeonItemSelectionReplay(*_player, std::move(used), foot ? foot->Item : nullptr);
}

Routine MainSystem::PlayerDieAndContinueConfirmationInReplay() {
    co_await DieAction(_floor->IsEnteredEnemyHouse());
    auto& records = ReplayManager.ReplayRecords();
    // Next also takes the record out, so the Continued entry is used up here and does not reach
    // Execute. A recording that ends at the death, or goes on with something else, ends the
    // replay.
    if (!records.HasNext() || records.Next().Type != PlayerActType::Continued) co_return co_await TerminateReplay();
    _player->IncreaseContinueCount();
    co_await ReviveInternal();
}

Routine MainSystem::TerminateReplay() {
    // The last command of a completed run leaves the player on the stairs of the bottom floor,
    // which is how success is recognised here. Any other end shows the result after a pause of one
    // second.
    if (_dungeon->IsBottomFloor() && _player->Loc() == _floor->StairsLoc()) {
        co_await CompleteDungeonIterator();
    } else {
        co_await Seconds(1);
        ResultAdventure();
    }
}

}  // namespace pelmora
