// Atlas pages as pixels. Several are read at a time, while the caller does something else.
#pragma once
#include <cstdint>
#include <future>
#include <memory>
#include <unordered_map>

#include "engine/assets.h"

namespace pelmora::engine {

struct Pixels {
    Pixels() = default;
    // Not cleared first: pages are large. Four more follow the last row, for whoever reads four at a time.
    Pixels(int width, int height);
    int width = 0, height = 0;
    Vec2 sprites;  // the size that sprites speak of
    std::unique_ptr<uint32_t[]> argb;
};

Pixels DecodePng(const std::string& png);

class Pages {
public:
    // Most pages hold two pixels a unit, backgrounds one. The Rasterizer gets all of them with one, and with their
    // colours multiplied with their alpha.
    Pages(Assets& assets, bool isForRasterizer);
    void SwitchToRasterizer();  // also those that are being read

    // Begins to read the pages of all pictures that were asked for since the last time.
    void Expect();
    bool Request(int page);                              // begins to read it, if nobody has; true when it is there
    Pixels Take(int page);                               // waits until it is read
    void Forget(int page) { _assets.ForgetPage(page); }  // its texture was released
    void ReleaseUntaken();  // the pages that were read ahead before the last call, and never drawn

private:
    void Start(int page);
    bool IsDouble(int page) const { return size_t(page) >= _scales.size() || _scales[size_t(page)] != 1; }
    Assets& _assets;
    bool _isForRasterizer;
    std::string _scales;  // pixels a unit, a byte for each page
    struct Coming {
        std::future<Pixels> pixels;
        bool isOld = false;
    };
    std::unordered_map<int, Coming> _coming;
};

}  // namespace pelmora::engine
