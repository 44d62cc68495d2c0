#include "dungeon/core/run/help_and_dramas.h"

#include "drama/drama_manager.h"
#include "drama/help_manager.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/drama.h"

namespace pelmora {

// ── help

bool NeedsPlayHelp(int32_t helpMasterId, const MainSystem& sys) {
    return sys.Model->HelpManager && !sys.IsReplaying() && sys.Model->HelpManager->ExistsHelp(helpMasterId);
}
void ReserveHelpIf(GameState next, int32_t helpMasterId, MainSystem& sys) {
    if (NeedsPlayHelp(helpMasterId, sys)) sys.HelpQueue.Put(helpMasterId, next);
}
Routine PlayHelpIf(int32_t helpMasterId, MainSystem& sys, std::optional<int32_t> characterMasterId) {
    if (sys.Model->HelpManager && !sys.IsReplaying())
        co_await sys.Model->HelpManager->PlayHelpAsync(helpMasterId, characterMasterId);
}
Routine ShowTips(FieldTipsRef tips, MainSystem& sys) {
    auto* help = sys.IsReplaying() ? nullptr : sys.Model->HelpManager;
    if (help) co_await help->ShowTipsAsync(*tips->Master);
    if (!help || help->IsOn) std::erase(sys.FieldTips, tips);  // else the game was closed under them
}
Routine PlayHelps(MainSystem& sys) {
    co_await Seconds(0.85f);
    GameState next{};
    for (const auto& help : sys.HelpQueue.TakeHelps()) {
        next = help.NextGameState;
        co_await PlayHelpIf(help.HelpId, sys);
    }
    sys.ChangeGameState(next);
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

Routine PlayOpeningDrama(int32_t dramaId, MainSystem& sys) {
    return PlayDungeonDrama(DramaCategory::Opening, dramaId, sys);
}
Routine PlayEndingDrama(int32_t dramaId, MainSystem& sys) {
    return PlayDungeonDrama(DramaCategory::Ending, dramaId, sys);
}
Task<> EndingAsync(const std::function<Routine(CancellationToken)>& sequence, CancellationToken token) {
    return StartCoroutine(sequence(token), token);
}
Task<> PlayCredit(CancellationToken token, MainSystem& sys) {
    return sys.Dialogs->CreditTitle(std::move(token));
}
Routine ShowExpeditionResultDialogIterator(std::vector<ExpeditionReward> rewards, MainSystem& sys) {
    co_await sys.Dialogs->ExpeditionResult(std::move(rewards));
}
Routine PlayBossDrama(std::optional<int32_t> dramaId, MainSystem& sys) {
    if (!dramaId || sys.Dungeon().Master.SuppressBossDrama.value_or(false)) co_return;
    const bool wasUiVisible = sys.IsUiVisible;
    sys.HideUi();  // its buttons would stick out above the message window
    co_await PlayDungeonDrama(DramaCategory::Boss, *dramaId, sys);
    sys.IsUiVisible = wasUiVisible;
}

}  // namespace pelmora
