#include "engine/bitmap.h"

#include <png.h>

#include <fstream>
#include <stdexcept>

namespace pelmora::engine {

Color Bitmap::At(int x, int y) const {
    const uint8_t* p = &pixels[std::size_t(y * width + x) * 4];
    return {float(p[0]) / 255, float(p[1]) / 255, float(p[2]) / 255, float(p[3]) / 255};
}

std::string Bitmap::ToPng() const {
    png_image about{};
    about.version = PNG_IMAGE_VERSION;
    about.width = png_uint_32(width), about.height = png_uint_32(height);
    about.format = PNG_FORMAT_RGBA;
    std::string out(PNG_IMAGE_PNG_SIZE_MAX(about), '\0');
    png_alloc_size_t size = out.size();
    if (!png_image_write_to_memory(&about, out.data(), &size, 0, pixels.data(), 0, nullptr)) throw std::runtime_error(about.message);
    out.resize(size);
    return out;
}

void Bitmap::Save(const std::string& file) const {
    if (!(std::ofstream(file, std::ios::binary) << ToPng())) throw std::runtime_error(file + " cannot be written");
}

}  // namespace pelmora::engine
