#pragma once
#include <memory>
#include <optional>
#include <string>

#include "base/fraction.h"
#include "tasks/bindable.h"

namespace pelmora {

class GalleryModel;
class MasterRepository;

enum class MemoriesDialogResult : int32_t {
    Cancel = 0,
    Ranking = 1,
    EnemyGallery = 2,
    ItemGallery = 3,
    EquipmentGallery = 4,
    History = 5,
    Achievements = 6,
    Leaderboards = 7,
    BattleRecord = 8
};

struct MemoriesContentModel : BindableBase {
    MemoriesContentModel(std::string label, MemoriesDialogResult result, std::optional<Fraction<int32_t>> progress)
        : Label(std::move(label)), Result(result), Progress(progress) {}
    const std::string Label;
    const MemoriesDialogResult Result;
    const std::optional<Fraction<int32_t>> Progress;  // of a gallery
};

// The menu of all that the player has collected and recorded. The hub opens what is chosen.
struct MemoriesDialogModel : BindableBase {
    MemoriesDialogModel(const MasterRepository& masters, const GalleryModel& gallery);
    std::vector<std::shared_ptr<MemoriesContentModel>> ContentModels;
};

}  // namespace pelmora
