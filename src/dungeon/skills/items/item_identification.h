#pragma once
#include <cstdint>
#include <vector>

#include "base/flags.h"
#include "masterdata/item_category.h"
#include "tasks/events.h"

namespace pelmora {

// The categories that a run knows from the start.
enum class ItemIdentificationType : int32_t {
    None = 0,
    Arrow = 1,
    Food = 2,
    Gold = 4,
    Magic = 8,
    Potion = 16,
    Accessory = 32,
    Shield = 64,
    Wand = 128,
    Weapon = 256,
    All = -1
};
void IsFlags(ItemIdentificationType);
bool IsIdentified(ItemIdentificationType flags, ItemCategoryType type);

// The item kinds that the player has identified in this run.
class ItemIdentificationManager {
public:
    Subject<int32_t> ObserveIdentify;
    void Identify(int32_t masterId);
    bool IsIdentified(int32_t masterId) const;
    const std::vector<int32_t>& GetIdentifiedMasterIds() const { return _ids; }
    void Restore(std::vector<int32_t> ids) { _ids = std::move(ids); }

private:
    std::vector<int32_t> _ids;
};

}  // namespace pelmora
