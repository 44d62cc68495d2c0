// What an expedition brought back: a line and an icon for each reward.
#pragma once
#include "masterdata/expedition.h"
#include "tasks/bindable.h"

namespace pelmora {

struct ExpeditionResultDialogModel : BindableBase {
    explicit ExpeditionResultDialogModel(std::vector<ExpeditionReward> rewards) : RewardItems(std::move(rewards)) {}
    const std::vector<ExpeditionReward> RewardItems;
    std::string Description() const;
};

}  // namespace pelmora
