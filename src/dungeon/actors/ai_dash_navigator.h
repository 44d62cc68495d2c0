#pragma once
#include <optional>

#include "dungeon/core/dir.h"
#include "dungeon/fwd.h"

namespace pelmora {

struct AIDashResult {
    pelmora::Dir Dir;
    bool IsArrival;  // the last step of its way
};

// Leads the player's automatic dash through a room, to what is worth a look ahead.
class AIDashNavigator {
public:
    explicit AIDashNavigator(MainSystem& sys) : _sys(sys) {}
    bool IsNavigating() const { return false; }
    std::optional<AIDashResult> Navigate(std::optional<Dir> /*input*/ = {}) { return (void)_sys, std::nullopt; }
    void Clear() {}

private:
    MainSystem& _sys;
};

}  // namespace pelmora
