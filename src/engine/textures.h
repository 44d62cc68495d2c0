// The atlas pages and glyphs, on the graphics card or in memory.
#pragma once
#include <SDL.h>

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/pages.h"
#include "engine/text.h"

namespace pelmora::engine {

// Either on the graphics card, or as premultiplied pixels for the Rasterizer.
struct Texture {
    std::unique_ptr<SDL_Texture, void (*)(SDL_Texture*)> onCard{nullptr, SDL_DestroyTexture};
    Pixels inMemory;
    size_t bytes = 0;  // 0: not made yet
};

class Textures {
public:
    Textures(SDL_Renderer* renderer, Pages& pages);  // without a renderer they are kept in memory
    ~Textures();
    Textures(const Textures&) = delete;

    Texture Create(int width, int height, SDL_TextureAccess access) const;
    // For the next picture: whether it waits for pages that are still being read.
    void Begin(bool waitsForPages) { _waitsForPages = waitsForPages, _isWhole = true; }
    bool IsWhole() const { return _isWhole; }  // no page was missing so far
    // Null while the page is missing.
    const Texture* Page(int number);
    const Texture* WhitePage(int number);  // the same shapes, all white
    Vec2 PageSize(int number);             // in the pixels of the sprites' regions

    // After each whole picture. Releases pages that it did not show, those unused longest first, until the rest fits.
    void ReleasePages(size_t mostBytes);
    size_t PageBytes() const { return _pageBytes; }
    size_t Bytes() const { return _pageBytes + _glyphs.bytes + _sheet.bytes; }

    // To draw on; null without a graphics card.
    SDL_Texture* Sheet(int width, int height);

    struct Shape {
        SDL_Rect place{};         // in the glyph texture
        float left = 0, top = 0;  // from the pen on the baseline, y upward
    };
    // Null when the texture is full: draw what waits, then StartGlyphsOver, which makes it larger if it can.
    const Shape* Glyph(uint32_t id, FontFace face, float pixels, float outline, float fraction);
    void StartGlyphsOver();
    const Texture* Glyphs() const { return &_glyphs; }
    int GlyphsSize() const { return _size; }

private:
    struct PageTexture {
        Texture texture, white;
        Vec2 size;
        int64_t lastPicture = 0;  // that showed it
    };
    const PageTexture* Load(int number, bool white);
    uint32_t White(uint8_t alpha) const { return _renderer ? uint32_t(alpha) << 24 | 0xffffff : alpha * 0x01010101u; }
    struct Faces;

    SDL_Renderer* _renderer;
    Pages& _source;
    std::unordered_map<int, PageTexture> _pages;
    size_t _pageBytes = 0;
    int64_t _picture = 0;
    bool _waitsForPages = true, _isWhole = true;
    std::unique_ptr<Faces> _faces;
    std::unordered_map<uint64_t, Shape> _shapes;
    Texture _glyphs, _sheet;
    int _size = 512, _x = 0, _y = 0, _row = 0;
};

}  // namespace pelmora::engine
