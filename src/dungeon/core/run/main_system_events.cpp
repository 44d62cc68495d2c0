#include "drama/drama_manager.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/drama.h"
#include "ui/view_registry.h"

namespace pelmora {

// ── help

bool MainSystem::NeedsPlayHelp(int32_t helpMasterId) const {
    return Model->HelpManager && !IsReplaying() && Model->HelpManager->ExistsHelp(helpMasterId);
}
void MainSystem::ReserveHelpIf(GameState next, int32_t helpMasterId) {
    if (NeedsPlayHelp(helpMasterId)) _helpQueue.Put(helpMasterId, next);
}
Routine MainSystem::PlayHelpIf(int32_t helpMasterId, std::optional<int32_t> characterMasterId) {
    if (Model->HelpManager && !IsReplaying())
        co_await Model->HelpManager->PlayHelpAsync(helpMasterId, characterMasterId);
}
Routine MainSystem::ShowTips(FieldTipsRef tips) {
    auto* help = IsReplaying() ? nullptr : Model->HelpManager;
    if (help) co_await help->ShowTipsAsync(*tips->Master);
    if (!help || help->IsOn) std::erase(FieldTips, tips);  // else the game was closed under them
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

namespace {
// Dramas are skipped in a replay.
Routine PlayDungeonDrama(DramaCategory category, int32_t dramaId, MainSystem& sys) {
    if (!sys.Model->DramaManager || sys.IsReplaying()) co_return;
    try {
        co_await PlayDrama(sys, *sys.Model->DramaManager, category, dramaId, sys.Dungeon().CharacterMaster.Id,
                           sys.NavigationToken);
    } catch (const std::invalid_argument&) {  // no such drama
    }
}
}  // namespace

Routine MainSystem::PlayOpeningDrama(int32_t dramaId) {
    return PlayDungeonDrama(DramaCategory::Opening, dramaId, *this);
}
Routine MainSystem::PlayEndingDrama(int32_t dramaId) {
    return PlayDungeonDrama(DramaCategory::Ending, dramaId, *this);
}
Task<> MainSystem::EndingAsync(const std::function<Routine(CancellationToken)>& sequence, CancellationToken token) {
    return pelmora::StartCoroutine(sequence(token), token);
}
Task<> MainSystem::PlayCredit(CancellationToken token) {
    return Dialogs->CreditTitle(std::move(token));
}
Routine MainSystem::ShowExpeditionResultDialogIterator(std::vector<ExpeditionReward> rewards) {
    co_await Dialogs->ExpeditionResult(std::move(rewards));
}
Routine MainSystem::PlayBossDrama(std::optional<int32_t> dramaId) {
    if (!dramaId || _dungeon->Master.SuppressBossDrama.value_or(false)) co_return;
    const bool wasUiVisible = IsUiVisible;
    HideUi();  // its buttons would stick out above the message window
    co_await PlayDungeonDrama(DramaCategory::Boss, *dramaId, *this);
    IsUiVisible = wasUiVisible;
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
