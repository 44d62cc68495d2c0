#pragma once
#include <cstdint>

namespace pelmora {

// The player's commands, as keys, pads, menus and replays give them (MainSystem::Execute) and as runs are recorded.
enum class PlayerActType : int32_t {
    None = 0,
    Move = 1,
    Stepping = 2,
    Attack = 3,
    Swing = 4,
    UseOwnItem = 5,
    PutOwnItem = 6,
    ThrowOwnItem = 7,
    UseFootItem = 8,
    ThrowFootItem = 9,
    TakeFootItem = 10,
    ShootArrow = 11,
    Sleep = 12,
    Discard = 13,  // not recorded
    FireTrapByFootCommand = 14,
    IdentifyOwnItemByOwnItem = 15,
    IdentifyOwnItemByFootItem = 16,
    EncounterMimic = 17,
    SwapFootItem = 18,
    ApplyOwnItemByOwnItem = 19,
    ApplyOwnItemByFootItem = 20,
    Stay = 21,
    IdentifyFootItemByOwnItem = 22,
    MoveButShadowbind = 23,
    ThrowOwnItem2 = 24,
    ThrowFootItem2 = 25,
    Continued = 26
};

}  // namespace pelmora
