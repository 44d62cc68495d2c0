// Packs content/art: atlas pages, the table of pictures, and the figures with their motions.
#pragma once
#include <filesystem>

#include "bundle.h"

void PackArt(const std::filesystem::path& art, const std::filesystem::path& cache, Bundle& bundle);
