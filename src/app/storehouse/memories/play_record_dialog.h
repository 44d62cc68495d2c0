#pragma once
#include "base/fraction.h"
#include "gamemodels/gallery_model.h"
#include "tasks/bindable.h"

namespace pelmora {

// The time spent in dungeons and how full galleries and ranch are, with the ways to their rewards.
struct PlayRecordDialogModel : BindableBase {
    PlayRecordDialogModel(int32_t totalDungeonPlayTimeSeconds, const GalleryModel& gallery)
        : TotalDungeonPlayTimeSeconds(totalDungeonPlayTimeSeconds),
          GalleryCount{gallery.GetGalleryCurrentCount(), gallery.GetGalleryTotalCount()},
          RanchCount{gallery.GetTamedCount(), gallery.GetCanTameCount()} {}
    const int32_t TotalDungeonPlayTimeSeconds;
    const Fraction<int32_t> GalleryCount, RanchCount;
};

}  // namespace pelmora
