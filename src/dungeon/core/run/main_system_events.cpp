#include "drama/drama_manager.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/motion.h"
#include "gamemodels/item_guide_model.h"
#include "masterdata/drama.h"
#include "masterdata/item_guide.h"
#include "ui/view_registry.h"

namespace pelmora {

// ── arriving on a floor

Routine MainSystem::SysFloorEnteredIterator() {
    const auto& masters = _masterGetter->Masters;
    const auto advise = [&](std::optional<int32_t> helpId) {
        return helpId && masters.GetHelp(*helpId) ? PlayHelpIf(*helpId) : Routine();
    };
    if (_dungeon->FloorNumber == 1 && _dungeon->DungeonTurnCount <= 1) {
        if (NeedsPlayOpeningEvent(false)) co_await PlayOpeningEvent();
        co_await advise(_dungeon->Master.DungeonEnteredHelpId);
        co_await ShowTipsUnderfoot();
    } else if (_dungeon->DungeonTurnCount == 1 && !_dungeon->IsPuzzle()) {
        co_await PlayHelpIf(HelpIdGetter::StartDungeonFromCheckpoint);
    }
    co_await advise(_masterGetter->GetFloorSettingMasterOrDefault(_dungeon->FloorId()).EnteredHelpId);
    const auto boss = std::ranges::find_if(_enemies, &Enemy::IsBoss);
    if (boss != _enemies.end())
        co_await DungeonEvent::EncounterBoss(**boss, *this);
    else if (IsPlayerInEnemyHouse())
        co_await PlayHelpIf(HelpIdGetter::EnemyHouseEntered);
    ChangeGameState(GameState::TurnStart);
}

Routine MainSystem::ShowTipsUnderfoot() {
    const auto tips = FindFieldTips(_player->Loc());
    if (!tips) co_return;
    co_await ShowTips(*tips);
    RemoveFieldTips(tips);
}
Task<> MainSystem::ShowTips(const pelmora::FieldTips& tips) {
    return Model->HelpManager && !IsReplaying() ? Model->HelpManager->ShowTipsAsync(*tips.Master) : CompletedTask();
}

// ── help

bool MainSystem::NeedsPlayHelp(int32_t helpMasterId) const {
    return Model->HelpManager && !IsReplaying() && Model->HelpManager->ExistsHelp(helpMasterId);
}
void MainSystem::ReserveHelpIf(GameState next, int32_t helpMasterId) {
    if (NeedsPlayHelp(helpMasterId)) _helpQueue.Put(helpMasterId, next);
}
void MainSystem::ReserveItemGuideHelp(const DungeonItem& item, GameState next) {
    const auto& masters = _masterGetter->Masters;
    for (const auto* guide : ItemGuideModel(masters).MatchAll(*masters.GetItem(item.MasterId())))
        if (guide->HelpId) ReserveHelpIf(next, *guide->HelpId);
}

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

// ── scenes

// Dramas are skipped in a replay.
Routine MainSystem::PlayDungeonDrama(DramaCategory category, int32_t dramaId) {
    if (!Model->DramaManager || IsReplaying()) co_return;
    try {
        co_await PlayDrama(*this, *Model->DramaManager, category, dramaId, _dungeon->CharacterMaster.Id,
                           NavigationToken);
    } catch (const std::invalid_argument&) {  // no such drama
    }
}
Routine MainSystem::PlayOpeningDrama(int32_t dramaId) {
    return PlayDungeonDrama(DramaCategory::Opening, dramaId);
}
Routine MainSystem::PlayEndingDrama(int32_t dramaId) {
    return PlayDungeonDrama(DramaCategory::Ending, dramaId);
}
Task<> MainSystem::EndingAsync(const std::function<Routine(CancellationToken)>& sequence, CancellationToken token) {
    return pelmora::StartCoroutine(sequence(token), token);
}
Task<> MainSystem::PlayCredit(CancellationToken token) {
    return Dialogs->CreditTitle(std::move(token));
}
Routine MainSystem::PlayBossDrama(std::optional<int32_t> dramaId) {
    if (!dramaId || _dungeon->Master.SuppressBossDrama.value_or(false)) co_return;
    const bool wasUiVisible = IsUiVisible;
    HideUi();  // its buttons would stick out above the message window
    co_await PlayDungeonDrama(DramaCategory::Boss, *dramaId);
    IsUiVisible = wasUiVisible;
}
bool MainSystem::NeedsPlayOpeningEvent(bool isContinueFromInterruptionData) const {
    return _dungeon->IsTutorial() && _dungeon->FloorNumber == 1 && _dungeon->DungeonTurnCount == 1 &&
           !(isContinueFromInterruptionData && Model->IsOpeningRead());
}
void MainSystem::SetupOpeningEvent() {
    _player->Play(Motion::FreezeFalldownLast);
    HideUi();
}
Routine MainSystem::PlayOpeningEvent() {
    co_await DungeonEvent::DungeonOpeningEvent(*this);
    if (!IsReplaying()) Model->SetOpeningRead();
    ShowUi();
    co_await Seconds(1.2f);
}

// ── events of the turns

Routine MainSystem::TurnStartEventIterator() {
    const bool isDevil = _turnStartEvent == TurnStartEvent::ZazezEventInDevilFloor;
    co_await DungeonEvent::StartZazezEvent(isDevil, *this);
    SaveSnapshot();
    _turnStartEvent = TurnStartEvent::None;
    ChangeGameState(GameState::WaitInput);
}
Routine MainSystem::ShowAlarmIterator() {
    engine::Handle<engine::SceneObject> gong;
    if (Screen) gong = CreateView("UI/Alarm", *Screen);
    co_await Seconds(1);
    if (gong) gong->Destroy();
}

}  // namespace pelmora
