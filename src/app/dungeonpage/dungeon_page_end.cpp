// The end of a run: its pending result becomes progress, and the player is shown what it brought.
#include "app/dungeonpage/achievement_dialogs.h"
#include "app/dungeonpage/adventure_result_detail_dialog.h"
#include "app/dungeonpage/adventure_result_lap_record_dialog.h"
#include "app/dungeonpage/dungeon_page.h"
#include "app/dungeonpage/salvaged_item_dialog.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/shell/social_controller.h"
#include "app/storehouse/gift_dialogs.h"
#include "dungeon/core/run/dungeon_page_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "platform/analytics.h"
#include "texts/terms/common.h"

namespace pelmora {

// After a failure or a kill at any point, the next start comes here again. The receipt gives the result the same date,
// so that its ranking row and replay file replace themselves, and tells whether the progress holds it already.
RoutineOf<std::optional<AdventureResult>> DungeonPage::DungeonEndProcessingIterator(DungeonResultData data) {
    const auto& masters = *Game().Masters();
    const auto& runs = *Game().DungeonModel;
    const auto* dungeon = masters.GetDungeon(data.DungeonId);
    if (!dungeon) {  // the tables have lost it since
        runs.DungeonResultManager.SetAside();
        co_return std::nullopt;
    }
    const int32_t playCount = runs.GetTotalPlayCount(dungeon->Id);
    const auto receipt = runs.DungeonResultManager.FixReceipt({Engine().Date(), playCount});
    const auto result = GetDungeonResult(masters, data, receipt.Date);
    if (playCount > receipt.PlayCountBefore)
        runs.DungeonResultManager.Delete();
    else
        co_await TakeInIterator(data, result, *dungeon);
    co_return result.AdventureResult;
}

Routine DungeonPage::TakeInIterator(DungeonResultData data, DungeonResult result, const DungeonMaster& dungeon) {
    const auto& runs = *Game().DungeonModel;
    const auto& adventure = result.AdventureResult;
    const auto group = GetDialogGroup();
    const bool hasReport = IsNormalResult(data.ResultType) && !dungeon.IsPuzzle();
    if (hasReport && DungeonModel::HasRanking(dungeon) && data.DungeonReplayData)
        co_await SaveReplayDataAsync(adventure, *data.DungeonReplayData);
    if (hasReport && !result.BaggageItems.empty())
        co_await ShowAsync(group, std::make_shared<DungeonSalvagedItemDialogModel>(result));

    const auto statusBefore = runs.GetDungeonClearStatus(dungeon.Id);
    const auto saved = _model->SaveAdventureResult(result, data);
    _model->Analytics->CustomEvent(
        data.ResultType == DungeonResultType::GameClear ? "FinishDungeon" : "GameOverDungeon", dungeon.Id);
    runs.DungeonResultManager.Delete();
    GetDataBagValue<SocialController>(*this)->ReportDungeonResult(adventure);

    if (hasReport) co_await ExecuteAdventureResultReplayLoop(adventure, dungeon, data.DungeonReplayData);
    if (saved.IsRanked)
        co_await ShowAsync(group, GetDialogModels(*this).CreateAdventureResultSelection(dungeon.Id, &adventure));
    for (const auto* gift : saved.Gifts) co_await ShowAsync(group, std::make_shared<OneTimeGiftItemDialogModel>(*gift));
    if (const auto status = runs.GetDungeonClearStatus(dungeon.Id); status != statusBefore && !dungeon.IsTutorial())
        co_await ShowAsync(group, std::make_shared<AchievementAnimationDialogModel>(statusBefore, status));
}

// A replay file that can't be written is reported, and the result is taken in without it.
Task<> DungeonPage::SaveReplayDataAsync(const AdventureResult& result, const DungeonReplayData& replay) {
    try {
        Game().DungeonModel->DungeonReplayStorage.Save(result.ReplayDataFileNamePrefix(), replay);
        return CompletedTask();
    } catch (const std::system_error&) {
        return Then(ShowAsync(GetDialogGroup(), TermDefinition::Common::IOErrorMessage()),
                    [](const Task<bool>& told) { told.Result(); });
    }
}

// The replay needs no file: only ranked runs have one.
Routine DungeonPage::ExecuteAdventureResultReplayLoop(AdventureResult result, const DungeonMaster& dungeon,
                                                      std::optional<DungeonReplayData> replay) {
    using enum DungeonResultType;
    const auto group = GetDialogGroup();
    const auto& models = GetDialogModels(*this);
    if (dungeon.IsTimeAttack() && (result.ResultType == GameClear || result.ResultType == GameOver))
        co_await ShowAsync(group, std::make_shared<AdventureResultLapRecordDialogModel>(result));
    for (;;) {
        const auto answer = co_await ShowAsync<AdventureResultDetailDialogResult>(
            group, models.CreateAdventureResultDetail(result, DungeonModel::HasRanking(dungeon)));
        if (answer != AdventureResultDetailDialogResult::Replay || !replay) co_return;
        co_await ExecuteReplayIterator(result, *replay);
    }
}

}  // namespace pelmora
