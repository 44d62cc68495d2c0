#include "engine/pages.h"

#include <malloc.h>
#include <png.h>

#include <span>
#include <stdexcept>
#include <utility>

namespace pelmora::engine {

namespace {

Pixels Premultiply(Pixels pixels) {
    for (uint32_t& p : std::span(pixels.argb.get(), size_t(pixels.width * pixels.height))) {
        const uint32_t factor = (p >> 24) + 1;
        p = (p & 0xff000000) | ((p & 0xff00ff) * factor >> 8 & 0xff00ff) | ((p & 0xff00) * factor >> 8 & 0xff00);
    }
    return pixels;
}

// Four premultiplied pixels become one.
Pixels Halve(const Pixels& big) {
    Pixels small(big.width / 2, big.height / 2);
    small.sprites = big.sprites;
    for (int y = 0; y < small.height; y++) {
        const uint32_t* const a = &big.argb[std::size_t(2 * y * big.width)];
        const uint32_t* const b = a + big.width;
        uint32_t* const out = &small.argb[std::size_t(y * small.width)];
        for (int x = 0, width = small.width; x < width; x++) {
            const auto mean = [&](int shift) {  // of two channels at once
                uint32_t sum = 0x020002;
                for (const uint32_t p : {a[2 * x], a[2 * x + 1], b[2 * x], b[2 * x + 1]}) sum += p >> shift & 0xff00ff;
                return (sum >> 2 & 0xff00ff) << shift;
            };
            out[x] = mean(0) | mean(8);
        }
    }
    return small;
}

Pixels ForRasterizer(Pixels pixels, bool isDouble) {
    return isDouble ? Halve(Premultiply(std::move(pixels))) : Premultiply(std::move(pixels));
}

}  // namespace

Pixels DecodePng(const std::string& png) {
    png_image about{};
    about.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&about, png.data(), png.size())) throw std::runtime_error(about.message);
    about.format = PNG_FORMAT_BGRA;
    Pixels out(int(about.width), int(about.height));
    if (!png_image_finish_read(&about, nullptr, out.argb.get(), 0, nullptr)) throw std::runtime_error(about.message);
    return out;
}

Pages::Pages(Assets& assets, bool isForRasterizer)
    : _assets(assets), _isForRasterizer(isForRasterizer), _scales(assets.Bytes("Art/PageScales").value_or("")) {
#ifdef __GLIBC__
    // A freed page goes back to the system. Otherwise each decoding thread's heap keeps the largest that it has held.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
#endif
}

void Pages::SwitchToRasterizer() {
    if (std::exchange(_isForRasterizer, true)) return;
    for (auto& [page, coming] : _coming)
        coming.pixels =
            std::async(std::launch::async, [decoded = std::move(coming.pixels), isDouble = IsDouble(page)]() mutable {
                return ForRasterizer(decoded.get(), isDouble);
            });
}

void Pages::Start(int page) {
    if (_coming.contains(page)) return;
    auto decode = [png = _assets.Page(page), isForRasterizer = _isForRasterizer, isDouble = IsDouble(page)] {
        return isForRasterizer ? ForRasterizer(DecodePng(png), isDouble) : DecodePng(png);
    };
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
