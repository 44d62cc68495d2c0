// Packs the finished sounds.
#pragma once
#include <filesystem>

#include "bundle.h"

void PackSounds(const std::filesystem::path& catalogue, const std::filesystem::path& rendered, Bundle& bundle);
