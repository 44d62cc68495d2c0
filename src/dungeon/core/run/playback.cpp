#include "dungeon/core/run/playback.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/run_ends.h"
#include "savedata/player_act_type.h"

namespace pelmora {

void Playback::ExecuteReplay() {
    auto& records = _sys.ReplayManager.ReplayRecords();
    if (!records.HasNext()) return _sys.StartCoroutine(TerminateReplay());
    const auto record = records.Next();
    if (record.ItemSorted) _sys.Player().SortItems();
    if (const auto used = FindReplayedItem(record)) return _sys.StartCoroutine(ExecuteReplay(record, used));
    _sys.Execute(record);
    _sys.Player().PlayWalk();  // he has turned, and not every act shows it
    // The command was ignored: the run has diverged from the recording.
    if (_sys.State() == GameState::ReplayWaiting) _sys.StartCoroutine(TerminateReplay());
}

// The viewer sees what is chosen before it is used.
Routine Playback::ExecuteReplay(PlayerActRecord record, ItemRef used) {
    _sys.Player().PlayWalk(record.Dir);
    co_await ShowItemsInReplay(std::move(used));
    _sys.Execute(record);
    if (_sys.State() == GameState::ReplayWaiting) co_await TerminateReplay();
}
// None: nothing was chosen from a list.
ItemRef Playback::FindReplayedItem(const PlayerActRecord& record) const {
    const auto own = _sys.Player().GetItem(record.Arg1);
    const auto foot = FindFieldItem(_sys.Player().Loc(), _sys);
    switch (record.Type) {
        case PlayerActType::UseOwnItem:
        case PlayerActType::ApplyOwnItemByOwnItem:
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
Task<> Playback::ShowItemsInReplay(ItemRef used) {
    const auto foot = FindFieldItem(_sys.Player().Loc(), _sys);
    return _sys.Dialogs->DungeonItemSelectionReplay(_sys.Player(), std::move(used), foot ? foot->Item : nullptr);
}

Routine Playback::PlayerDieAndContinueConfirmationInReplay() {
    co_await _sys.Ends->DieAction(_sys.Floor().IsEnteredEnemyHouse());
    auto& records = _sys.ReplayManager.ReplayRecords();
    if (!records.HasNext() || records.Next().Type != PlayerActType::Continued) co_return co_await TerminateReplay();
    _sys.Player().IncreaseContinueCount();
    co_await _sys.Ends->ReviveInternal();
}

Routine Playback::TerminateReplay() {
    const bool isOnStairs = _sys.Player().Loc() == _sys.Floor().StairsLoc();
    if (_sys.Dungeon().IsBottomFloor() && isOnStairs && _sys.Player().Hp() > 0) {
        co_await _sys.Ends->CompleteDungeonIterator();
    } else {
        co_await Seconds(1);
        _sys.Ends->ResultAdventure();
    }
}

bool Playback::HasEndedAs(DungeonResultType recorded) const {
    auto& replay = _sys.ReplayManager;
    if (replay.ReplayRecords().HasNext()) return false;
    if (recorded == DungeonResultType::GameOver) return _sys.Player().Hp() < 1;
    if (recorded != DungeonResultType::GameClear) return true;
    // A victory over a boss is recorded until he falls, any other one until the stairs.
    const bool hadBoss = std::ranges::any_of(replay.Start().EnemyInterruptionDataArray, [this](const auto& enemy) {
        const auto* master = _sys.MasterGetter().FindEnemyMaster(enemy.EnemyId);
        return master && master->IsBoss;
    });
    return hadBoss ? std::ranges::none_of(_sys.GetEnemies(), &Enemy::IsBoss)
                   : _sys.Player().Loc() == _sys.Floor().StairsLoc();
}

}  // namespace pelmora
