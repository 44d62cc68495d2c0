#pragma once
#include "masterdata/help.h"
#include "tasks/bindable.h"

namespace pelmora {

// Shows tips. Answers with an optional bool: whether the player suppresses them; none when cancelled.
struct DungeonTipsDialogModel : BindableBase {
    explicit DungeonTipsDialogModel(const TipsMaster& tips, bool isSuppressible = false, bool isCancellable = false)
        : Title(tips.Title),
          Description(tips.Description),
          IsSuppressible(isSuppressible),
          IsCancellable(isCancellable) {}
    const std::string Title, Description;
    const bool IsSuppressible, IsCancellable;  // whether it offers to suppress the tips; whether it has a back button
};

// A picture with a few words.
struct ImageDialogModel : BindableBase {
    ImageDialogModel(std::string description, int32_t imageId)
        : Description(std::move(description)), ImageId(imageId) {}
    const std::string Description;
    const int32_t ImageId;  // Images/Thumbnail
};

}  // namespace pelmora
