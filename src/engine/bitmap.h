// A picture in memory: rows from the top, four bytes a pixel: red, green, blue, alpha.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/geometry.h"

namespace pelmora::engine {

struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
    Color At(int x, int y) const;
    std::string ToPng() const;
    void Save(const std::string& file) const;  // as a PNG file
};

}  // namespace pelmora::engine
