// When a time attack left each floor, in two forms: with a close button, and closing by itself after a replay.
#pragma once
#include <memory>

#include "savedata/ranking.h"
#include "tasks/bindable.h"

namespace pelmora {

struct AdventureResultLapRecordContentModel : BindableBase {
    int32_t FloorNumber = 0;
    TimeSpan RecordTime;    // since the start of the run
    int32_t Index = 0;      // within its column
    bool IsFailed = false;  // the floor on which an uncleared run ended
};

struct AdventureResultLapRecordDialogModelBase : BindableBase {
    explicit AdventureResultLapRecordDialogModelBase(const AdventureResult& result);
    static constexpr int32_t MaxDisplayCount = 30;  // floors in two columns of the usual length
    const TimeSpan TotalTime;
    int32_t ColumnLength = MaxDisplayCount / 2;
    std::vector<std::shared_ptr<AdventureResultLapRecordContentModel>> ContentModels;
};

struct AdventureResultLapRecordDialogModel : AdventureResultLapRecordDialogModelBase {
    using AdventureResultLapRecordDialogModelBase::AdventureResultLapRecordDialogModelBase;
};
struct AdventureResultLapRecordReplayDialogModel : AdventureResultLapRecordDialogModelBase {
    using AdventureResultLapRecordDialogModelBase::AdventureResultLapRecordDialogModelBase;
};

}  // namespace pelmora
