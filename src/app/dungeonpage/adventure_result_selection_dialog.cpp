#include "app/dungeonpage/adventure_result_selection_dialog.h"

#include <algorithm>

#include "app/dungeonpage/adventure_result_detail_dialog.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "base/format.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/character.h"
#include "masterdata/master_repository.h"
#include "navigation/list_dialog.h"
#include "texts/terms/adventure_result_selection_content.h"
#include "texts/terms/adventure_result_selection_dialog.h"
#include "texts/terms/common.h"
#include "texts/value_texts.h"
#include "ui/game_pad_controller.h"
#include "ui/images.h"

namespace pelmora {

namespace {
constexpr const char* kNoClearTime = "--:--";
}

// ── a row

AdventureResultSelectionContentModel::AdventureResultSelectionContentModel(const MasterRepository& masters,
                                                                           RankingStorage& rankings,
                                                                           pelmora::AdventureResult result,
                                                                           int32_t rank, bool isNew)
    : AdventureResult(std::move(result)), Rank(rank), IsNew(isNew), _rankings(rankings) {
    if (const auto* character = masters.GetCharacter(AdventureResult.CharacterMasterId))
        CharacterImageId = character->ImageId;
    if (const auto* dungeon = masters.GetDungeon(AdventureResult.DungeonMasterId))
        IsTimeAttack = dungeon->IsTimeAttack();
}

void AdventureResultSelectionContentModel::OnFirstAttaching() {
    DisposeOnDetachingBindableBase::OnFirstAttaching();
    const auto read = [this] { IsProtected = _rankings.IsProtected(AdventureResult.Date); };
    read();
    Disposables() += _rankings.ProtectedChanged().Subscribe(read);
}

std::string AdventureResultSelectionContentModel::ElapsedTime(DateTime now) const {
    constexpr auto longest = TimeSpan::FromSeconds(99 * 24 * 3600);
    return TermExtensions::FormatPast(std::clamp(now - AdventureResult.Date, TimeSpan(), longest));
}

class AdventureResultSelectionContent final : public View<AdventureResultSelectionContentModel, CommonButton> {
    Part<> _rank{this, "rank"}, _new{this, "new"}, _protected{this, "protected"};
    Part<engine::Image> _rankIcon{this, "rank-icon"}, _character{this, "character"};
    Part<engine::Text> _rankText{this, "rank-text"}, _scoreLabel{this, "score-label"}, _score{this, "score"},
        _elapsedTime{this, "elapsed"};

    void Bind(AdventureResultSelectionContentModel& row) override {
        ShowScore(row);
        ShowIf(_rank, row.Rank != 0);
        ShowIf(_rankText, row.Rank > 3);
        Show(_rankText, row.Rank);
        SetSprite(*_rankIcon, Engine().Assets().Sprites("ui/ranks"), Format("Rank_{0:D2}", row.Rank));
        SetHeaderCharacterImage(*_character, row.CharacterImageId);
        ShowIf(_new, row.IsNew);
        ShowIf(_protected, row.IsProtected);
        Show(_elapsedTime, row.ElapsedTime(Engine().Date()));
    }

    void ShowScore(const AdventureResultSelectionContentModel& row) {
        const auto& result = row.AdventureResult;
        const bool lacksTime = row.IsTimeAttack && result.ResultType != DungeonResultType::GameClear;
        Put(*_scoreLabel, row.IsTimeAttack ? TermDefinition::AdventureResultSelectionContent::ScoreLabel()
                                           : TermDefinition::Common::Score());
        Put(*_score, !row.IsTimeAttack ? Format("{0:N0}", result.Score)
                     : lacksTime       ? kNoClearTime
                                       : TermExtensions::FormatDigital(TimeSpan::FromSeconds(result.ElapsedSeconds)));
        _scoreLabel->Tint = _score->Tint = lacksTime ? engine::Color{.5f, .5f, .5f, 1} : engine::Color{1, 1, 1, 1};
    }
};
REGISTER_VIEW(AdventureResultSelectionContent, "Contents/AdventureResultSelectionContent");

// ── the list

AdventureResultSelectionDialogModel::AdventureResultSelectionDialogModel(DungeonModel& dungeons,
                                                                         int32_t dungeonMasterId,
                                                                         const AdventureResult* latest,
                                                                         const MasterRepository& masters)
    : IsTimeAttack(masters.GetDungeon(dungeonMasterId)->IsTimeAttack()),
      ShowLatelyResult(latest != nullptr),
      IsGameOver(latest && latest->ResultType == DungeonResultType::GameOver) {
    using Texts = TermDefinition::AdventureResultSelectionDialog;
    Title = IsTimeAttack ? Texts::ClearTimeTitle() : Texts::Title();
    for (const auto& result : dungeons.RankingStorage.GetRanking(dungeonMasterId)) {
        const auto& row = *ContentModels.emplace_back(std::make_shared<AdventureResultSelectionContentModel>(
            masters, dungeons.RankingStorage, result, result.Rank, latest && latest->Date == result.Date));
        if (!row.IsNew || LatelyRank) continue;
        LatelyRank = row.Rank;
        CharacterImageId = row.CharacterImageId;
        LatelyScore = latest->Score;
        LatelyTime = TimeSpan::FromSeconds(latest->ElapsedSeconds);
    }
}

AdventureResultSelectionDialogModel::AdventureResultSelectionDialogModel(DungeonModel& dungeons,
                                                                         const MasterRepository& masters)
    : Title(TermDefinition::AdventureResultSelectionDialog::History()) {
    auto& rankings = dungeons.RankingStorage;
    for (const auto& results : {rankings.GetHistory(), rankings.GetProtectedItems()})
        for (const auto& result : results)
            ContentModels.push_back(
                std::make_shared<AdventureResultSelectionContentModel>(masters, rankings, result, 0, false));
}

class AdventureResultSelectionDialog final
    : public ListDialog<AdventureResultSelectionDialogModel, AdventureResultSelectionContentModel,
                        std::optional<AdventureResult>> {
    using Texts = TermDefinition::AdventureResultSelectionDialog;
    Part<engine::Text> _title{this, "title"}, _label{this, "lately-label"}, _rank{this, "lately-rank"},
        _score{this, "lately-score"};
    Part<engine::Image> _character{this, "lately-character"};
    Part<> _summary{this, "summary"};

    void Bind(AdventureResultSelectionDialogModel& model) override {
        Show(_title, model.Title);
        ShrinkToRows(model.ContentModels.size());
        ShowRows(model.ContentModels);
        ShowIf(_summary, model.ShowLatelyResult);
        SetHeaderCharacterImage(*_character, model.CharacterImageId);
        Show(_label, model.IsTimeAttack ? Texts::MyClearTime() : Texts::MyScore());
        Show(_rank, model.LatelyRank ? Format(Texts::RankingFormat(), *model.LatelyRank) : Texts::OutsideTheRanking());
        Show(_score, !model.IsTimeAttack ? Format("{0:N0}", model.LatelyScore)
                     : model.IsGameOver  ? kNoClearTime
                                         : TermExtensions::FormatDigital(model.LatelyTime));
        const auto* pad = GetDataBagValue<GamePadController>(*this);
        if (pad && model.ShowLatelyResult)  // then the rows are only read
            DataContextDisposables() += pad->ButtonDown(GamePad::ButtonType::Ok, *this, [this] { Close(); });
    }

    void OnChosen(AdventureResultSelectionContentModel& row) override {
        if (!ViewModel()->ShowLatelyResult) SelectAdventureResultAsync(row.AdventureResult).FireAndForget();
    }

    Task<> SelectAdventureResultAsync(AdventureResult result) {
        const auto answer = co_await pelmora::ShowAsync<AdventureResultDetailDialogResult>(
            GetDialogGroup(), GetDialogModels(*this).CreateAdventureResultDetail(result, true), CancelOnDestroy());
        if (answer == AdventureResultDetailDialogResult::Replay) Close(std::move(result));
    }
};
REGISTER_VIEW(AdventureResultSelectionDialog, "Dialogs/AdventureResultSelectionDialog");

}  // namespace pelmora
