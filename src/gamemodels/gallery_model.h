#pragma once
#include <memory>
#include <optional>

#include "masterdata/gallery.h"
#include "savedata/gallery_achievement.h"

namespace pelmora {

class MasterRepository;

// The gallery's entry of an enemy or an item; null when it has none.
const GalleryMasterEnemy* FindGalleryMasterEnemy(const MasterRepository& masters, int32_t enemyMasterId);
const GalleryMaster* GetGalleryMaster(const MasterRepository& masters, int32_t itemMasterId);

}  // namespace pelmora
