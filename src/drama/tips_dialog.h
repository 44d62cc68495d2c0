#pragma once
#include "masterdata/help.h"
#include "tasks/bindable.h"

namespace pelmora {

// Something to know. It answers (an optional bool) whether the player has had enough of it; nothing: he went back.
struct DungeonTipsDialogModel : BindableBase {
    explicit DungeonTipsDialogModel(const TipsMaster& tips, bool isSuppressible = false, bool isCancellable = false)
        : Title(tips.Title),
          Description(tips.Description),
          IsSuppressible(isSuppressible),
          IsCancellable(isCancellable) {}
    const std::string Title, Description;
    const bool IsSuppressible, IsCancellable;  // it asks that, it has a way back
};

// A picture with a few words.
struct ImageDialogModel : BindableBase {
    ImageDialogModel(std::string description, int32_t imageId)
        : Description(std::move(description)), ImageId(imageId) {}
    const std::string Description;
    const int32_t ImageId;  // Images/Thumbnail
};

}  // namespace pelmora
