/*
 * Turns the alpha of a sprite's texels into flat rectangles, one for each unbroken run in a row,
 * as shares of the untrimmed picture.
 */
#include "engine/picture_mask.h"

#include "engine/engine.h"
#include "engine/pages.h"

namespace pelmora::engine {

void PictureMask::SetPicture(const SpriteRef& picture) {
    _parts.clear();
    SetEnabled(picture != nullptr);
    if (!picture) return;
    const Sprite& sprite = *picture;
    const auto page = Pages(Engine().Assets(), false).Take(sprite.texture);
    const int width = int(sprite.region.w), height = int(sprite.region.h);
    const Vec2 origin{sprite.trim.x / sprite.size.x, sprite.trim.Top() / sprite.size.y};
    const Vec2 pixel{sprite.trim.w / sprite.size.x / float(width), sprite.trim.h / sprite.size.y / float(height)};
    for (int y = 0; y < height; y++) {
        const uint32_t* row = &page.argb[std::size_t((int(sprite.region.y) + y) * page.width + int(sprite.region.x))];
        // The texel at `to` has failed the test or lies past the row, so `++to` may skip it.
        // Opaque texels 2 to 4 give one rectangle that starts at 2 and is three wide.
        for (int from = 0, to = 0; from < width; from = ++to) {
            while (to < width && row[to] >> 24 >= 128) to++;
            if (to == from) continue;
            _parts.push_back({origin.x + float(from) * pixel.x, origin.y - float(y + 1) * pixel.y,
                              float(to - from) * pixel.x, pixel.y});
        }
    }
}

}  // namespace pelmora::engine
