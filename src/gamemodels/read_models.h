#pragma once
#include <optional>

#include "gamemodels/child_model_base.h"
#include "savedata/inventory.h"
#include "savedata/progress.h"

namespace pelmora {

// Which dramas the player has seen.
class ReadDramaModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    static int32_t CalcId(DramaCategory category, int32_t dramaId, int32_t characterMasterId);
    void SetDramaAsRead(DramaCategory category, int32_t dramaId, int32_t characterMasterId);
    // Without a character: read by any.
    bool IsRead(DramaCategory category, int32_t dramaId, std::optional<int32_t> characterMasterId) const;
    bool IsUnread(DramaCategory category, int32_t dramaId, std::optional<int32_t> characterMasterId) const {
        return !IsRead(category, dramaId, characterMasterId);
    }
    void ClearReadDramas();
    const DictionaryInventory<ReadDrama>& ReadDramas() const;
};

// Which tips the player was shown.
class ReadTipsModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    void SetTipsAsRead(int32_t dungeonId, int32_t tipsId);
    bool IsRead(int32_t dungeonId, int32_t tipsId) const;
    bool IsUnread(int32_t dungeonId, int32_t tipsId) const { return !IsRead(dungeonId, tipsId); }
    void ClearReadTips();
};

}  // namespace pelmora
