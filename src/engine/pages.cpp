#include "engine/pages.h"

#include <malloc.h>
#include <png.h>
#include <sys/mman.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <span>
#include <stdexcept>
#include <utility>

namespace pelmora::engine {

namespace {

class PngRows {
public:
    explicit PngRows(std::string_view png) : _rest(png) {
        png_set_read_fn(_file.png, &_rest, [](png_structp file, png_bytep out, size_t count) {
            auto& rest = *static_cast<std::string_view*>(png_get_io_ptr(file));
            if (rest.size() < count) png_error(file, "it is cut off");
            rest.remove_prefix(rest.copy(reinterpret_cast<char*>(out), count));
        });
        if (setjmp(png_jmpbuf(_file.png))) Fail();
        png_read_info(_file.png, _file.about);
        // The one kind that tools/pack writes.
        if (png_get_color_type(_file.png, _file.about) != PNG_COLOR_TYPE_RGBA ||
            png_get_bit_depth(_file.png, _file.about) != 8 || png_get_interlace_type(_file.png, _file.about))
            Fail();
        png_set_bgr(_file.png);
    }
    int Width() const { return int(png_get_image_width(_file.png, _file.about)); }
    int Height() const { return int(png_get_image_height(_file.png, _file.about)); }
    void Read(uint32_t* row) {
        if (setjmp(png_jmpbuf(_file.png))) Fail();
        png_read_row(_file.png, reinterpret_cast<png_bytep>(row), nullptr);
    }

private:
    [[noreturn]] static void Fail() { throw std::runtime_error("A picture cannot be read"); }
    struct File {
        ~File() { png_destroy_read_struct(&png, &about, nullptr); }
        png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop about = png_create_info_struct(png);
    } _file;
    std::string_view _rest;
};

void Premultiply(std::span<uint32_t> pixels) {
    for (uint32_t& p : pixels) {
        const uint32_t factor = (p >> 24) + 1;
        p = (p & 0xff000000) | ((p & 0xff00ff) * factor >> 8 & 0xff00ff) | ((p & 0xff00) * factor >> 8 & 0xff00);
    }
}

// Four premultiplied pixels become one.
void Halve(const uint32_t* upper, const uint32_t* lower, std::span<uint32_t> out) {
    for (size_t x = 0; x < out.size(); x++) {
        const auto mean = [&](int shift) {  // of two channels at once
            const auto two = [&](uint32_t p) { return p >> shift & 0xff00ff; };
            const uint32_t sum = two(upper[2 * x]) + two(upper[2 * x + 1]) + two(lower[2 * x]) + two(lower[2 * x + 1]);
            return ((sum + 0x020002) >> 2 & 0xff00ff) << shift;
        };
        out[x] = mean(0) | mean(8);
    }
}

// Row by row, so that the page never lies in memory at its full size.
Pixels ForRasterizer(int width, int height, bool isDouble, const std::function<void(uint32_t*)>& readRow) {
    Pixels out = isDouble ? Pixels(width / 2, height / 2) : Pixels(width, height);
    out.sprites = {float(width), float(height)};
    std::vector<uint32_t> twoRows(2 * size_t(width));
    for (int y = 0; y < out.height; y++) {
        const std::span row(&out.argb[size_t(y * out.width)], size_t(out.width));
        if (isDouble) {
            readRow(&twoRows[0]), readRow(&twoRows[size_t(width)]);
            Premultiply(twoRows);
            Halve(&twoRows[0], &twoRows[size_t(width)], row);
        } else {
            readRow(row.data());
            Premultiply(row);
        }
    }
    return out;
}

}  // namespace

Pixels::Pixels(int width, int height) : width(width), height(height), sprites{float(width), float(height)} {
    const size_t count = size_t(width) * size_t(height) + 4;
    argb.reset(new uint32_t[count]);
    // Fresh memory is slow to touch in pieces of 4 kB. This is only a hint, so it may fail.
    constexpr size_t kHugePage = 2 << 20;
    size_t bytes = count * 4;
    if (void* start = argb.get(); std::align(kHugePage, kHugePage, start, bytes)) madvise(start, bytes, MADV_HUGEPAGE);
}

Pixels DecodePng(const std::string& png) {
    PngRows rows(png);
    Pixels out(rows.Width(), rows.Height());
    for (int y = 0; y < out.height; y++) rows.Read(&out.argb[size_t(y * out.width)]);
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
                const Pixels full = decoded.get();
                return ForRasterizer(full.width, full.height, isDouble, [&, y = 0](uint32_t* row) mutable {
                    std::copy_n(&full.argb[size_t(y++ * full.width)], full.width, row);
                });
            });
}

void Pages::Start(int page) {
    if (_coming.contains(page)) return;
    auto decode = [png = _assets.Page(page), isForRasterizer = _isForRasterizer, isDouble = IsDouble(page)] {
        if (!isForRasterizer) return DecodePng(png);
        PngRows rows(png);
        return ForRasterizer(rows.Width(), rows.Height(), isDouble, [&](uint32_t* row) { rows.Read(row); });
    };
    _coming[page].pixels = std::async(std::launch::async, std::move(decode));
}

void Pages::Expect() {
    for (const int page : _assets.TakeNewPages()) Start(page);
}

bool Pages::Request(int page) {
    Start(page);
    return _coming.at(page).pixels.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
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
