#pragma once
#include <vector>

namespace pelmora {

class MasterRepository;
struct ItemGuideMaster;
struct ItemMaster;

// Finds the item guides about an item.
class ItemGuideModel {
public:
    explicit ItemGuideModel(const MasterRepository& masters) : _masters(masters) {}
    std::vector<const ItemGuideMaster*> MatchAll(const ItemMaster& item) const;  // on its category before its own

private:
    const MasterRepository& _masters;
};

}  // namespace pelmora
