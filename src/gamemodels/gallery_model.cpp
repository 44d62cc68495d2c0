#include "gamemodels/gallery_model.h"

#include <algorithm>

#include "masterdata/master_repository.h"

namespace pelmora {

namespace {
template <class Entry>
const Entry* FindEntry(const MasterRepository& masters, std::vector<int32_t> Entry::*ids, int32_t id) {
    for (const auto& gallery : masters.Galleries())
        if (const auto* entry = dynamic_cast<const Entry*>(gallery.get()); entry && std::ranges::count(entry->*ids, id))
            return entry;
    return nullptr;
}
}  // namespace

const GalleryMasterEnemy* FindGalleryMasterEnemy(const MasterRepository& masters, int32_t enemyMasterId) {
    return FindEntry(masters, &GalleryMasterEnemy::EnemyMasterIds, enemyMasterId);
}
const GalleryMaster* GetGalleryMaster(const MasterRepository& masters, int32_t itemMasterId) {
    if (const auto* item = FindEntry(masters, &GalleryMasterItem::ItemMasterIds, itemMasterId)) return item;
    return FindEntry(masters, &GalleryMasterEquipment::ItemMasterIds, itemMasterId);
}

bool GalleryModel::IsTamedEnemy(int32_t) const {
    return false;
}
void GalleryModel::AddGalleryAchievements(const std::vector<GalleryAchievementRef>&) {}
void GalleryModel::AddTotalDungeonPlayTimeSeconds(int32_t) {}

}  // namespace pelmora
