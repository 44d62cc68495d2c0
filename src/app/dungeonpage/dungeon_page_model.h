#pragma once
#include <optional>
#include <vector>

#include "savedata/item.h"
#include "tasks/bindable.h"

namespace pelmora {

class DramaManager;
class DungeonModel;
class HelpManager;
class OptionModel;
struct ItemMaster;

// What was chosen for a run, and the parts of the game that a run speaks to. What is null is not asked.
struct DungeonPageModel : BindableBase {
    int32_t SelectedDungeonMasterId = 0, SelectedCharacterMasterId = 0, SelectedFloorNumber = 1, PlayerLevel = 1;
    std::vector<Item> BaggageItems;
    std::vector<int32_t> EquippedItemIds;  // of the baggage
    const ItemMaster* EquippedHeadgear = nullptr;
    std::optional<uint32_t> Seed;  // of everything that chance decides in the run; none: the time

    pelmora::OptionModel* OptionModel = nullptr;
    pelmora::HelpManager* HelpManager = nullptr;
    pelmora::DramaManager* DramaManager = nullptr;
    std::shared_ptr<pelmora::DungeonModel> DungeonModel;  // where the run is stored

    // ── the home, as soon as there is one
    virtual void OnBaggageTakenIn() {}  // from now on only the run has it
    virtual bool IsOpeningRead() const { return false; }
    virtual void SetOpeningRead() {}
    virtual bool IsTamedEnemy(int32_t /*enemyId*/) const { return false; }  // its kind lives at the ranch
};

}  // namespace pelmora
