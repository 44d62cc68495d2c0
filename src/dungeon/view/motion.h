#pragma once
#include <cstdint>

namespace pelmora {

// What a figure can do; kMotions in character_sprite.cpp has a row for each.
enum class Motion : uint8_t {
    // clang-format off
    None, Walk, Attack, Skill, Damage, Eat, Sleep, Shoot, Drink, Read, Wand, Throw, Die0, Die1, Joy0, Joy1, Exit, Trip,
    FreezeFalldownLast, Kamae, Summon0, Summon1, Stop, SlashAttack, Scratch, Yawn, ChangeAttribute, SleepJustOnce
    // clang-format on
};

}  // namespace pelmora
