#pragma once
#include "base/flags.h"

namespace pelmora {

// What the player has gone without in a run. All flags are set at its start; using something clears its flag.
enum class SealType : int32_t {
    None = 0,
    Potion = 1,
    Magic = 2,
    Wand = 4,
    Weapon = 8,
    Shield = 16,
    Crystal = 32,
    Food = 64,
    Continue = 128,
    All = 255
};
void IsFlags(SealType);

}  // namespace pelmora
