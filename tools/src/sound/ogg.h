// The finished files.
#pragma once
#include <filesystem>

#include "wave.h"

namespace pelmora::sound {

void Save(const Wave& wave, const std::filesystem::path& file, int channels, double quality);  // quality: 0 to 1
Wave Load(const std::filesystem::path& file);

}  // namespace pelmora::sound
