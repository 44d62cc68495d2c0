#pragma once
#include <optional>
#include <set>
#include <utility>

#include "drama/records.h"

namespace pelmora {

// Which scenes the player has seen.
class ReadDramaModel final {
public:
    void SetDramaAsRead(DramaCategory category, int32_t dramaId, int32_t) { _read.insert({int32_t(category), dramaId}); }
    bool IsUnread(DramaCategory category, int32_t dramaId, std::optional<int32_t>) const {
        return !_read.contains({int32_t(category), dramaId});
    }

private:
    std::set<std::pair<int32_t, int32_t>> _read;
};

// Which tips the player was shown.
class ReadTipsModel final {
public:
    void SetTipsAsRead(int32_t dungeonId, int32_t tipsId) { _read.insert({dungeonId, tipsId}); }
    bool IsUnread(int32_t dungeonId, int32_t tipsId) const { return !_read.contains({dungeonId, tipsId}); }

private:
    std::set<std::pair<int32_t, int32_t>> _read;
};

}  // namespace pelmora
