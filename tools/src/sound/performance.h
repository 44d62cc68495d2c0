// The band plays a score.
#pragma once
#include "effect.h"
#include "sampler.h"
#include "score.h"

namespace pelmora::sound {

constexpr double QuietestSecond = -26;  // LUFS

Wave Perform(const Score& score, const std::vector<Effect>& drums, Band& band);

}  // namespace pelmora::sound
