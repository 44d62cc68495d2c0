#pragma once
#include <optional>
#include <vector>

#include "masterdata/owned_item.h"
#include "tasks/bindable.h"

namespace pelmora {

class DramaManager;
class DungeonModel;
class HelpManager;
class IAnalytics;
class OptionModel;
struct DungeonResult;
struct DungeonResultData;
struct GiftMaster;
struct ItemMaster;

struct SavedAdventureResult {
    bool IsRanked = false;
    std::vector<const GiftMaster*> Gifts;  // given with the result, and yet to be shown
};

// What was chosen for a run, and the parts of the game that a run speaks to. What is null is not asked.
// A scene has no chosen dungeon.
struct DungeonPageModel : BindableBase {
    int32_t SelectedDungeonMasterId = 0, SelectedCharacterMasterId = 0, SelectedFloorNumber = 1, PlayerLevel = 1;
    std::vector<Item> BaggageItems;
    std::vector<int32_t> EquippedItemIds;  // of the baggage
    const ItemMaster* EquippedHeadgear = nullptr;
    std::optional<uint32_t> Seed;  // of everything that chance decides in the run; none: the time

    pelmora::OptionModel* OptionModel = nullptr;
    pelmora::HelpManager* HelpManager = nullptr;
    pelmora::DramaManager* DramaManager = nullptr;
    IAnalytics* Analytics = nullptr;
    std::shared_ptr<pelmora::DungeonModel> DungeonModel;  // where the run is stored, and the way to the home

    void OnBaggageTakenIn() const;  // from now on only the run has it
    bool IsOpeningRead() const;
    void SetOpeningRead() const;
    bool IsTamedEnemy(int32_t enemyId) const;  // its kind lives at the ranch
    // The progress takes in all that a run has brought, in one save.
    SavedAdventureResult SaveAdventureResult(const DungeonResult& result, const DungeonResultData& data) const;
};

}  // namespace pelmora
