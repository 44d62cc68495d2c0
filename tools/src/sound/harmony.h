// What the eye can prove about a score.
#pragma once
#include "score.h"

namespace pelmora::sound {

// Half steps that rub against the chord, leaps of the tune, and tunes that run in fifths or octaves with the bass.
std::vector<std::string> HarmonyFaults(const Score& score);

}  // namespace pelmora::sound
