#include "engine/pages.h"

#include <png.h>

#include <stdexcept>

namespace pelmora::engine {

namespace {

Pixels New(int width, int height) {
    return {width,
            height,
            {float(width), float(height)},
            std::unique_ptr<uint32_t[]>(new uint32_t[std::size_t(width) * std::size_t(height)])};
}

Pixels Decode(const std::string& png) {
    png_image about{};
    about.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&about, png.data(), png.size())) throw std::runtime_error(about.message);
    about.format = PNG_FORMAT_BGRA;
    Pixels out = New(int(about.width), int(about.height));
    if (!png_image_finish_read(&about, nullptr, out.argb.get(), 0, nullptr)) throw std::runtime_error(about.message);
    return out;
}

// Four pixels become one; what is transparent adds no colour.
Pixels Halve(const Pixels& big) {
    Pixels small = New(big.width / 2, big.height / 2);
    small.sprites = big.sprites;
    for (int y = 0; y < small.height; y++) {
        const uint32_t* const a = &big.argb[std::size_t(2 * y * big.width)];
        const uint32_t* const b = a + big.width;
        uint32_t* const out = &small.argb[std::size_t(y * small.width)];
        for (int x = 0; x < small.width; x++) {
            const uint32_t four[] = {a[2 * x], a[2 * x + 1], b[2 * x], b[2 * x + 1]};
            if (four[0] == four[1] && four[0] == four[2] && four[0] == four[3]) {
                out[x] = four[0];
                continue;
            }
            uint32_t alpha = 0, sum[3] = {};
            for (const uint32_t p : four) {
                alpha += p >> 24;
                for (int c = 0; c < 3; c++) sum[c] += (p >> (8 * c) & 255) * (p >> 24);
            }
            out[x] = (alpha + 2) / 4 << 24;
            for (int c = 0; c < 3 && alpha; c++) out[x] |= (sum[c] + alpha / 2) / alpha << (8 * c);
        }
    }
    return small;
}

}  // namespace

void Pages::Start(int page) {
    if (_coming.contains(page)) return;
    const bool half = _half && !(std::size_t(page) < _scales.size() && _scales[std::size_t(page)] == 1);
    auto decode = [png = _assets.Page(page), half] { return half ? Halve(Decode(png)) : Decode(png); };
    _coming[page].pixels = std::async(std::launch::async, std::move(decode));
}

void Pages::Expect() {
    for (const int page : _assets.TakeNewPages()) Start(page);
}

Pixels Pages::Take(int page) {
    Start(page);
    Pixels pixels = _coming.at(page).pixels.get();
    _coming.erase(page);
    return pixels;
}

void Pages::ReleaseUntaken() {
    for (auto page = _coming.begin(); page != _coming.end();) {
        if (std::exchange(page->second.isOld, true)) {
            Forget(page->first);
            page = _coming.erase(page);
        } else {
            ++page;
        }
    }
}

}  // namespace pelmora::engine
