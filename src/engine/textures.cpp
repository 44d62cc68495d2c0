#include "engine/textures.h"

#include <SDL_image.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <cmath>
#include <cstring>
#include <map>
#include <stdexcept>

namespace pelmora::engine {

namespace {

constexpr auto kFormat = SDL_PIXELFORMAT_ARGB8888;

SDL_Texture* Upload(SDL_Renderer* renderer, SDL_Surface* surface) {
    SDL_Texture* texture = SDL_CreateTexture(renderer, kFormat, SDL_TEXTUREACCESS_STATIC, surface->w, surface->h);
    if (!texture) throw std::runtime_error(std::string("No texture: ") + SDL_GetError());
    SDL_UpdateTexture(texture, nullptr, surface->pixels, surface->pitch);
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    return texture;
}

// Four pixels become one; what is transparent adds no colour.
SDL_Surface* Halve(SDL_Surface* big) {
    SDL_Surface* small = SDL_CreateRGBSurfaceWithFormat(0, big->w / 2, big->h / 2, 32, kFormat);
    for (int y = 0; y < small->h; y++) {
        const auto* a = reinterpret_cast<const uint32_t*>(static_cast<char*>(big->pixels) + 2 * y * big->pitch);
        const auto* b = reinterpret_cast<const uint32_t*>(reinterpret_cast<const char*>(a) + big->pitch);
        auto* out = reinterpret_cast<uint32_t*>(static_cast<char*>(small->pixels) + y * small->pitch);
        for (int x = 0; x < small->w; x++) {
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

struct Textures::Faces {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    std::map<FontFace, FT_Face> faces;

    Faces() {
        if (FT_Init_FreeType(&library) || FT_Stroker_New(library, &stroker)) throw std::runtime_error("No font rasteriser");
    }
    ~Faces() {
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);  // with its faces
    }
    FT_Face At(FontFace face, float pixels) {
        FT_Face& opened = faces[face];
        if (!opened && FT_New_Face(library, Fonts::File(), int(face), &opened)) throw std::runtime_error("The font cannot be read");
        FT_Set_Char_Size(opened, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
        return opened;
    }
};

Textures::Textures(SDL_Renderer* renderer, Assets& assets, bool software)
    : _renderer(renderer), _assets(assets), _software(software), _faces(std::make_unique<Faces>()) {}

Textures::~Textures() {
    for (auto& [number, page] : _pages) {
        SDL_DestroyTexture(page.texture);
        SDL_DestroyTexture(page.white);
    }
    SDL_DestroyTexture(_glyphs);
}

Textures::PageTexture& Textures::Load(int number, bool white) {
    PageTexture& page = _pages[number];
    SDL_Texture*& texture = white ? page.white : page.texture;
    if (texture) return page;
    const std::string png = _assets.Page(number);
    SDL_Surface* read = IMG_Load_RW(SDL_RWFromConstMem(png.data(), int(png.size())), 1);
    if (!read) throw std::runtime_error("Atlas page " + std::to_string(number) + " cannot be read: " + IMG_GetError());
    SDL_Surface* surface = SDL_ConvertSurfaceFormat(read, kFormat, 0);
    SDL_FreeSurface(read);
    page.size = {float(surface->w), float(surface->h)};
    if (_software) {
        SDL_Surface* half = Halve(surface);
        SDL_FreeSurface(surface);
        surface = half;
    }
    if (white) {
        for (int y = 0; y < surface->h; y++) {
            auto* row = reinterpret_cast<uint32_t*>(static_cast<char*>(surface->pixels) + y * surface->pitch);
            for (int x = 0; x < surface->w; x++) row[x] |= 0xffffff;
        }
    }
    texture = Upload(_renderer, surface);
    SDL_FreeSurface(surface);
    return page;
}

SDL_Texture* Textures::Page(int number) { return Load(number, false).texture; }
SDL_Texture* Textures::WhitePage(int number) { return Load(number, true).white; }
Vec2 Textures::PageSize(int number) {
    const auto found = _pages.find(number);
    return found != _pages.end() ? found->second.size : Load(number, false).size;
}

void Textures::StartGlyphsOver() {
    _shapes.clear();
    _x = _y = _row = 0;
}

const Textures::Shape* Textures::Glyph(uint32_t id, FontFace face, float pixels, float outline, float fraction) {
    // Sizes and outlines to a quarter of a pixel: glyph 16 bits, face 3, size 12, outline 8, fraction 2.
    const auto quarters = [](float v, int most) { return uint64_t(std::clamp(std::lround(v * 4), 0L, long(most))); };
    const uint64_t size = quarters(pixels, 4095), edge = quarters(outline, 255), part = quarters(fraction, 3);
    const uint64_t key = id | uint64_t(face) << 20 | size << 24 | edge << 40 | part << 52;
    if (const auto found = _shapes.find(key); found != _shapes.end()) return &found->second;

    if (!_glyphs) {
        _glyphs = SDL_CreateTexture(_renderer, kFormat, SDL_TEXTUREACCESS_STATIC, kGlyphsWide, kGlyphsHigh);
        SDL_SetTextureBlendMode(_glyphs, SDL_BLENDMODE_BLEND);
    }
    const FT_Face font = _faces->At(face, float(size) / 4);
    FT_Glyph glyph = nullptr;
    if (FT_Load_Glyph(font, id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) || FT_Get_Glyph(font->glyph, &glyph)) return &_shapes[key];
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
    if (_x + w > kGlyphsWide) _x = 0, _y += _row, _row = 0;
    if (_y + h > kGlyphsHigh || w > kGlyphsWide) {
        FT_Done_Glyph(glyph);
        return nullptr;
    }
    Shape& shape = _shapes[key];
    if (bitmap.width) {
        std::vector<uint32_t> pixels32(std::size_t(w) * std::size_t(h), 0x00ffffff);
        for (unsigned y = 0; y < bitmap.rows; y++)
            for (unsigned x = 0; x < bitmap.width; x++)
                pixels32[(y + 1) * unsigned(w) + x + 1] |= uint32_t(bitmap.buffer[int(y) * bitmap.pitch + int(x)]) << 24;
        shape = {{_x, _y, w, h}, float(drawn->left - 1), float(drawn->top + 1)};
        SDL_UpdateTexture(_glyphs, &shape.place, pixels32.data(), w * 4);
        _x += w;
        _row = std::max(_row, h);
    }
    FT_Done_Glyph(glyph);
    return &shape;
}

}  // namespace pelmora::engine
