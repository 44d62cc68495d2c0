#include "app/dungeonpage/adventure_result_lap_record_dialog.h"

#include <algorithm>

#include "base/format.h"
#include "engine/layout.h"
#include "navigation/dialog.h"
#include "texts/colors.h"
#include "texts/value_texts.h"

namespace pelmora {

AdventureResultLapRecordDialogModelBase::AdventureResultLapRecordDialogModelBase(const AdventureResult& result)
    : TotalTime(TimeSpan::FromSeconds(result.ElapsedSeconds)) {
    const auto& laps = result.LapRecordsSeconds;
    std::vector seconds(laps.begin(), std::ranges::find_if(laps, [](int32_t lap) { return lap <= 0; }));
    const bool isCleared = result.ResultType == DungeonResultType::GameClear;
    if (!isCleared) seconds.push_back(result.ElapsedSeconds);
    const auto floors = int32_t(seconds.size());
    if (floors > MaxDisplayCount) ColumnLength = (floors + 1) / 2;
    for (int32_t i = 0; i < floors; i++) {
        auto& row = *ContentModels.emplace_back(std::make_shared<AdventureResultLapRecordContentModel>());
        row.FloorNumber = i + 1;
        row.RecordTime = TimeSpan::FromSeconds(seconds[size_t(i)]);
        row.Index = i % ColumnLength;
        row.IsFailed = !isCleared && row.FloorNumber == floors;
    }
}

class AdventureResultLapRecordContent final : public View<AdventureResultLapRecordContentModel> {
    Part<engine::Text> _floor{this, "floor"}, _time{this, "time"};
    Part<engine::Image> _band{this, "band"};

    void Bind(AdventureResultLapRecordContentModel& row) override {
        constexpr auto longest = TimeSpan::FromSeconds(1000 * 3600 - 1);
        Show(_floor, Format("{0}F", row.FloorNumber));
        Show(_time, TermExtensions::FormatDigital(std::min(row.RecordTime, longest)));
        _time->Tint = ToColor(row.IsFailed ? ColorConstants::NegativeColor : ColorConstants::DefaultColor);
        _band->Tint.a = row.Index % 2 == 0 ? .25f : 0;
    }
};
REGISTER_VIEW(AdventureResultLapRecordContent, "Contents/AdventureResultLapRecordContent");

template <class Model>
class AdventureResultLapRecordDialogBase : public Dialog<Model> {
protected:
    void Bind(Model& model) override {
        const auto floors = int32_t(model.ContentModels.size());
        _grid->CellSize = {floors <= model.ColumnLength ? 560.f : 260.f, 40};
        // A short run leaves no empty lines under its last floor.
        _grid->ConstraintCount = std::clamp(floors, 1, model.ColumnLength);
        _grid->SetDirty();
        this->Show(_laps, model.ContentModels);
        this->Show(_totalTime, TermExtensions::FormatDigital(model.TotalTime));
    }

private:
    Part<engine::GridLayoutGroup> _grid{this, "laps"};
    Part<ItemsControl> _laps{this, "laps"};
    Part<engine::Text> _totalTime{this, "total"};
};

class AdventureResultLapRecordDialog final
    : public AdventureResultLapRecordDialogBase<AdventureResultLapRecordDialogModel> {};
REGISTER_VIEW(AdventureResultLapRecordDialog, "Dialogs/AdventureResultLapRecordDialog");

class AdventureResultLapRecordReplayDialog final
    : public AdventureResultLapRecordDialogBase<AdventureResultLapRecordReplayDialogModel> {
    void Bind(AdventureResultLapRecordReplayDialogModel& model) override {
        AdventureResultLapRecordDialogBase::Bind(model);
        CloseAfter(TimeSpan::FromSeconds(3));
    }
};
REGISTER_VIEW(AdventureResultLapRecordReplayDialog, "Dialogs/AdventureResultLapRecordReplayDialog");

}  // namespace pelmora
