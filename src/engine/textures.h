// The atlas pages and glyphs on the graphics card.
#pragma once
#include <SDL.h>

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/pages.h"
#include "engine/text.h"

namespace pelmora::engine {

class Textures {
public:
    Textures(SDL_Renderer* renderer, Pages& pages);
    ~Textures();
    Textures(const Textures&) = delete;

    SDL_Texture* Page(int number);
    SDL_Texture* WhitePage(int number);  // the same shapes, all white
    Vec2 PageSize(int number);           // in the pixels that sprites speak of

    // After each picture. Releases pages that it did not show, those unused longest first, until the rest fits.
    void ReleasePages(size_t mostBytes);
    size_t PageBytes() const { return _pageBytes; }

    // To draw on; null when the renderer has none.
    SDL_Texture* Sheet(int width, int height);

    struct Shape {
        SDL_Rect place{};         // in the glyph texture
        float left = 0, top = 0;  // from the pen on the baseline, y upward
    };
    // Null when the texture is full: draw what waits, then StartGlyphsOver, which makes it larger if it can.
    const Shape* Glyph(uint32_t id, FontFace face, float pixels, float outline, float fraction);
    void StartGlyphsOver();
    SDL_Texture* Glyphs() const { return _glyphs; }
    int GlyphsSize() const { return _size; }

private:
    struct PageTexture {
        SDL_Texture* texture = nullptr;
        SDL_Texture* white = nullptr;
        Vec2 size;
        size_t bytes = 0;
        int64_t lastPicture = 0;  // that showed it
    };
    PageTexture& Load(int number, bool white);
    struct Faces;

    SDL_Renderer* _renderer;
    Pages& _source;
    std::unordered_map<int, PageTexture> _pages;
    size_t _pageBytes = 0;
    int64_t _picture = 0;
    std::unique_ptr<Faces> _faces;
    std::unordered_map<uint64_t, Shape> _shapes;
    SDL_Texture* _glyphs = nullptr;
    SDL_Texture* _sheet = nullptr;
    int _size = 1024, _x = 0, _y = 0, _row = 0;
};

}  // namespace pelmora::engine
