#pragma once
#include "masterdata/dir.h"

namespace pelmora {

enum class PlayerActType : int32_t;  // player_act_type.h
enum class ShootArrowCauseType : int32_t { Owned = 0, Equipped = 1, FootPlaced = 2 };

struct PlayerActRecord {
    PlayerActType Type{};
    pelmora::Dir Dir = pelmora::Dir::S;
    int32_t Arg1 = 0, Arg2 = 0;
    bool ItemSorted = false;  // the bag was sorted before
    bool operator==(const PlayerActRecord&) const = default;
};

}  // namespace pelmora
