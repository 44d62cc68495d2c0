#include "gamemodels/item_guide_model.h"

#include <algorithm>

#include "masterdata/item.h"
#include "masterdata/item_guide.h"
#include "masterdata/master_repository.h"

namespace pelmora {

std::vector<const ItemGuideMaster*> ItemGuideModel::MatchAll(const ItemMaster& item) const {
    std::vector<const ItemGuideMaster*> found;
    for (const auto& guide : _masters.ItemGuides()) {
        if (!guide.IsValid) continue;
        const auto* condition = guide.Condition.get();
        if (const auto* category = dynamic_cast<const ItemGuideConditionCategory*>(condition)) {
            if (category->ItemCategory == item.Type) found.insert(found.begin(), &guide);  // the last row comes first
        } else if (const auto* own = dynamic_cast<const ItemGuideConditionMasterId*>(condition)) {
            if (std::ranges::count(own->ItemMasterIds, item.Id)) found.push_back(&guide);
        }
    }
    return found;
}

}  // namespace pelmora
