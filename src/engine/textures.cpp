#include "engine/textures.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>
#include <map>
#include <span>
#include <stdexcept>

namespace pelmora::engine {

struct Textures::Faces {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    std::map<FontFace, FT_Face> faces;

    Faces() {
        if (FT_Init_FreeType(&library) || FT_Stroker_New(library, &stroker))
            throw std::runtime_error("No font rasteriser");
    }
    ~Faces() {
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);  // with its faces
    }
    FT_Face At(FontFace face, float pixels) {
        FT_Face& opened = faces[face];
        if (!opened && FT_New_Face(library, Fonts::File(), int(face), &opened))
            throw std::runtime_error("The font cannot be read");
        FT_Set_Char_Size(opened, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
        return opened;
    }
};

Textures::Textures(SDL_Renderer* renderer, Pages& pages)
    : _renderer(renderer), _source(pages), _faces(std::make_unique<Faces>()) {}

Textures::~Textures() = default;

Texture Textures::Create(int width, int height, SDL_TextureAccess access) const {
    Texture texture{.bytes = size_t(width) * size_t(height) * 4};
    if (!_renderer) return texture;
    texture.onCard.reset(SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_ARGB8888, access, width, height));
    if (!texture.onCard && access != SDL_TEXTUREACCESS_TARGET)
        throw std::runtime_error(std::string("No texture: ") + SDL_GetError());
    SDL_SetTextureBlendMode(texture.onCard.get(), SDL_BLENDMODE_BLEND);
    // Making a texture switches OpenGL's texturing off behind SDL's back, unless it uses shaders; binding mends that.
    if (texture.onCard) SDL_GL_BindTexture(texture.onCard.get(), nullptr, nullptr);
    return texture;
}

const Textures::PageTexture* Textures::Load(int number, bool white) {
    PageTexture& page = _pages[number];
    page.lastPicture = _picture;
    Texture& texture = white ? page.white : page.texture;
    if (texture.bytes) return &page;
    if (!_waitsForPages && !_source.Request(number)) {
        _isWhole = false;
        return nullptr;
    }
    Pixels pixels = _source.Take(number);
    page.size = pixels.sprites;
    if (white)
        for (uint32_t& p : std::span(pixels.argb.get(), size_t(pixels.width * pixels.height)))
            p = White(uint8_t(p >> 24));
    texture = Create(pixels.width, pixels.height, SDL_TEXTUREACCESS_STATIC);
    if (_renderer)
        SDL_UpdateTexture(texture.onCard.get(), nullptr, pixels.argb.get(), pixels.width * 4);
    else
        texture.inMemory = std::move(pixels);
    _pageBytes += texture.bytes;
    return &page;
}

const Texture* Textures::Page(int number) {
    const auto* page = Load(number, false);
    return page ? &page->texture : nullptr;
}
const Texture* Textures::WhitePage(int number) {
    const auto* page = Load(number, true);
    return page ? &page->white : nullptr;
}
Vec2 Textures::PageSize(int number) {
    if (const auto found = _pages.find(number); found != _pages.end() && found->second.size.x > 0)
        return found->second.size;
    const auto* page = Load(number, false);
    return page ? page->size : Vec2{1, 1};
}

void Textures::ReleasePages(size_t mostBytes) {
    while (_pageBytes > mostBytes) {
        const auto oldest = std::min_element(_pages.begin(), _pages.end(), [](const auto& a, const auto& b) {
            return a.second.lastPicture < b.second.lastPicture;
        });
        const PageTexture& page = oldest->second;
        if (page.lastPicture == _picture) break;
        _pageBytes -= page.texture.bytes + page.white.bytes;
        _source.Forget(oldest->first);
        _pages.erase(oldest);
    }
    _picture++;
}

SDL_Texture* Textures::Sheet(int width, int height) {
    if (!_renderer) return nullptr;
    int w = 0, h = 0;
    if (_sheet.onCard) SDL_QueryTexture(_sheet.onCard.get(), nullptr, nullptr, &w, &h);
    if (w < width || h < height) _sheet = Create(width, height, SDL_TEXTUREACCESS_TARGET);
    return _sheet.onCard.get();
}

void Textures::StartGlyphsOver() {
    if (_size < 2048) {
        _glyphs = {};
        _size *= 2;
    }
    _shapes.clear();
    _x = _y = _row = 0;
}

const Textures::Shape* Textures::Glyph(uint32_t id, FontFace face, float pixels, float outline, float fraction) {
    // Sizes and outlines to a quarter of a pixel: glyph 16 bits, face 3, size 12, outline 8, fraction 2.
    const auto quarters = [](float v, int most) { return uint64_t(std::clamp(std::lround(v * 4), 0L, long(most))); };
    const uint64_t size = quarters(pixels, 4095), edge = quarters(outline, 255), part = quarters(fraction, 3);
    const uint64_t key = id | uint64_t(face) << 20 | size << 24 | edge << 40 | part << 52;
    if (const auto found = _shapes.find(key); found != _shapes.end()) return &found->second;

    if (!_glyphs.bytes) {
        _glyphs = Create(_size, _size, SDL_TEXTUREACCESS_STATIC);
        if (!_renderer) _glyphs.inMemory = Pixels(_size, _size);
    }
    const FT_Face font = _faces->At(face, float(size) / 4);
    FT_Glyph glyph = nullptr;
    if (FT_Load_Glyph(font, id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) || FT_Get_Glyph(font->glyph, &glyph))
        return &_shapes[key];
    if (edge) {
        FT_Stroker_Set(_faces->stroker, FT_Fixed(edge * 16), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&glyph, _faces->stroker, false, true);
    }
    FT_Vector shift{FT_Pos(part * 16), 0};
    FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &shift, true);
    const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const auto& bitmap = drawn->bitmap;

    // A transparent pixel all around, so that neighbours never shine in.
    const int w = int(bitmap.width) + 2, h = int(bitmap.rows) + 2;
    if (_x + w > _size) _x = 0, _y += _row, _row = 0;
    if (_y + h > _size || w > _size) {
        FT_Done_Glyph(glyph);
        return nullptr;
    }
    Shape& shape = _shapes[key];
    if (bitmap.width) {
        std::vector<uint32_t> pixels32(std::size_t(w) * std::size_t(h), White(0));
        for (unsigned y = 0; y < bitmap.rows; y++)
            for (unsigned x = 0; x < bitmap.width; x++)
                pixels32[(y + 1) * unsigned(w) + x + 1] = White(bitmap.buffer[int(y) * bitmap.pitch + int(x)]);
        shape = {{_x, _y, w, h}, float(drawn->left - 1), float(drawn->top + 1)};
        if (_renderer)
            SDL_UpdateTexture(_glyphs.onCard.get(), &shape.place, pixels32.data(), w * 4);
        else
            for (int y = 0; y < h; y++)
                std::copy_n(&pixels32[size_t(y * w)], w, &_glyphs.inMemory.argb[size_t((_y + y) * _size + _x)]);
        _x += w;
        _row = std::max(_row, h);
    }
    FT_Done_Glyph(glyph);
    return &shape;
}

}  // namespace pelmora::engine
