#include "gamemodels/read_models.h"

#include <algorithm>

#include "savedata/sync_repository.h"

namespace pelmora {

// 8 bits for the category, 20 for the drama and 4 for the character.
int32_t ReadDramaModel::CalcId(DramaCategory category, int32_t dramaId, int32_t characterMasterId) {
    return int32_t(uint32_t(category) | uint32_t(dramaId) << 8 | uint32_t(characterMasterId) << 28);
}
void ReadDramaModel::SetDramaAsRead(DramaCategory category, int32_t dramaId, int32_t characterMasterId) {
    const int32_t id = CalcId(category, dramaId, characterMasterId);
    Change({SyncDifferenceItem::Add(&SyncRepository::ReadDramas, {id, category, dramaId, characterMasterId})});
}
bool ReadDramaModel::IsRead(DramaCategory category, int32_t dramaId, std::optional<int32_t> characterMasterId) const {
    return std::ranges::any_of(Repository().ReadDramas.Items(), [&](const ReadDrama& read) {
        return read.Category == category && read.DramaId == dramaId &&
               read.CharacterMasterId == characterMasterId.value_or(read.CharacterMasterId);
    });
}
void ReadDramaModel::ClearReadDramas() {
    Change({SyncDifferenceItem::Reset(&SyncRepository::ReadDramas, {})});
}
const DictionaryInventory<ReadDrama>& ReadDramaModel::ReadDramas() const {
    return Repository().ReadDramas;
}

void ReadTipsModel::SetTipsAsRead(int32_t dungeonId, int32_t tipsId) {
    int32_t id = 0;
    for (const auto& read : Repository().ReadTips.Items()) id = std::max(id, read.Id + 1);
    Change({SyncDifferenceItem::Add(&SyncRepository::ReadTips, {id, dungeonId, tipsId})});
}
bool ReadTipsModel::IsRead(int32_t dungeonId, int32_t tipsId) const {
    return std::ranges::any_of(Repository().ReadTips.Items(), [&](const ReadTips& read) {
        return read.DungeonId == dungeonId && read.TipsId == tipsId;
    });
}
void ReadTipsModel::ClearReadTips() {
    Change({SyncDifferenceItem::Reset(&SyncRepository::ReadTips, {})});
}

}  // namespace pelmora
