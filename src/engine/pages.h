// Atlas pages as pixels. Several are read at a time, while the caller does something else.
#pragma once
#include <cstdint>
#include <future>
#include <memory>
#include <unordered_map>

#include "engine/assets.h"

namespace pelmora::engine {

struct Pixels {
    int width = 0, height = 0;
    Vec2 sprites;                      // the size that sprites speak of
    std::unique_ptr<uint32_t[]> argb;  // not cleared first: pages are large
};

class Pages {
public:
    // Most pages hold two pixels a unit; half gives those with one. Backgrounds have only one and stay as they are.
    Pages(Assets& assets, bool half)
        : _assets(assets), _half(half), _scales(assets.Bytes("Art/PageScales").value_or("")) {}
    bool Half() const { return _half; }

    // Begins to read the pages of all pictures that were asked for since the last time.
    void Expect();
    Pixels Take(int page);
    void Forget(int page) { _assets.ForgetPage(page); }  // its texture was released
    void ReleaseUntaken();  // the pages that were read ahead before the last call, and never drawn

private:
    void Start(int page);
    Assets& _assets;
    bool _half;
    std::string _scales;  // pixels a unit, a byte for each page
    struct Coming {
        std::future<Pixels> pixels;
        bool isOld = false;
    };
    std::unordered_map<int, Coming> _coming;
};

}  // namespace pelmora::engine
