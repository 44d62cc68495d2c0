// What an expedition can bring back, with the chances.
#pragma once
#include <memory>
#include <optional>

#include "masterdata/item.h"
#include "tasks/bindable.h"

namespace pelmora {

struct RewardItemContentModel : BindableBase {
    RewardItemContentModel(const pelmora::ItemMaster& item, int32_t probability, std::optional<bool> isAcquired)
        : ItemMaster(item), Probability(probability), IsAcquired(isAcquired) {}
    const pelmora::ItemMaster& ItemMaster;
    const int32_t Probability;             // per ten thousand
    const std::optional<bool> IsAcquired;  // only of what can be had once
    std::string ProbabilityText() const;
};

struct RewardListDialogModel : BindableBase {
    using Rows = std::vector<std::shared_ptr<RewardItemContentModel>>;
    explicit RewardListDialogModel(Rows rows) : ContentModels(std::move(rows)) {}
    const Rows ContentModels;
};

}  // namespace pelmora
