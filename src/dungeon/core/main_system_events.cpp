#include "app/dungeonpage/help_manager.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/main_system.h"
#include "ui/view_registry.h"

namespace pelmora {

// ── arriving on a floor

Routine MainSystem::SysFloorEnteredIterator() {
    const auto& masters = _masterGetter->Masters;
    const auto advise = [&](std::optional<int32_t> helpId) {
        return helpId && masters.GetHelp(*helpId) ? PlayHelpIf(*helpId) : Routine();
    };
    if (_dungeon->FloorNumber == 1 && _dungeon->DungeonTurnCount == 1) {
        co_await advise(_dungeon->Master.DungeonEnteredHelpId);
        if (const auto tips = FindFieldTips(_player->Loc())) {
            co_await ShowTips(*tips);
            RemoveFieldTips(tips);
        }
    } else if (_dungeon->DungeonTurnCount == 1 && !_dungeon->IsPuzzle()) {
        co_await PlayHelpIf(HelpIdGetter::StartDungeonFromCheckpoint);
    }
    co_await advise(_masterGetter->GetFloorSettingMasterOrDefault(_dungeon->FloorId()).EnteredHelpId);
    if (std::ranges::any_of(_enemies, &Enemy::IsBoss))
        ShowUi();  // until a boss has its entrance
    else if (IsPlayerInEnemyHouse())
        co_await PlayHelpIf(HelpIdGetter::EnemyHouseEntered);
    ChangeGameState(GameState::TurnStart);
}

Task<bool> MainSystem::ShowTips(const pelmora::FieldTips& tips) {
    return ShowBox(tips.Master->Description, false);
}

// ── help

bool MainSystem::NeedsPlayHelp(int32_t helpMasterId) const {
    return Model->HelpManager && !IsReplaying() && Model->HelpManager->ExistsHelp(helpMasterId);
}
void MainSystem::ReserveHelpIf(GameState next, int32_t helpMasterId) {
    if (NeedsPlayHelp(helpMasterId)) _helpQueue.Put(helpMasterId, next);
}
void MainSystem::ReserveItemGuideHelp(const DungeonItem&, GameState) {}

Routine MainSystem::PlayHelpIf(int32_t helpMasterId, std::optional<int32_t> characterMasterId) {
    if (Model->HelpManager && !IsReplaying())
        co_await Model->HelpManager->PlayHelpAsync(helpMasterId, characterMasterId);
}
Routine MainSystem::PlayHelps() {
    co_await Seconds(0.85f);
    GameState next{};
    for (const auto& help : _helpQueue.TakeHelps()) {
        next = help.NextGameState;
        co_await PlayHelpIf(help.HelpId);
    }
    ChangeGameState(next);
}

// ── events of the turns

Routine MainSystem::TurnStartEventIterator() {
    _turnStartEvent = TurnStartEvent::None;
    ChangeGameState(GameState::WaitInput);
    co_return;
}
Routine MainSystem::ShowAlarmIterator() {
    engine::Handle<engine::SceneObject> gong;
    if (Screen) gong = CreateView("UI/Alarm", *Screen);
    co_await Seconds(1);
    if (gong) gong->Destroy();
}
// Until there are dramas.
Routine MainSystem::PlayOpeningDrama(int32_t) {
    return {};
}
Routine MainSystem::AttributeChangerTransformation(Enemy&, bool) {
    return {};
}
Routine MainSystem::RunEventDevilDied() {
    return RunEventBossDied();
}
Routine MainSystem::RunEventBossDied() {
    ChangeGameState(GameState::TurnEnding);
    co_return;
}

}  // namespace pelmora
