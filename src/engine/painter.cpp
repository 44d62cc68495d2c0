#include "engine/painter.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "engine/graphic.h"
#include "engine/rasterizer.h"
#include "engine/textures.h"

namespace pelmora::engine {

struct Painter::Batch {
    SDL_Texture* texture = nullptr;
    std::vector<SDL_Vertex> corners;
    std::vector<int> indices;
};

void Vertex::SetColor(Color c) {
    const auto byte = [](float v) { return uint8_t(std::clamp(v, 0.f, 1.f) * 255 + .5f); };
    r = byte(c.r), g = byte(c.g), b = byte(c.b), a = byte(c.a);
}

Painter::Painter(SDL_Renderer* renderer, Rasterizer* rasterizer, Textures& textures)
    : _renderer(renderer), _rasterizer(rasterizer), _textures(textures), _batch(std::make_unique<Batch>()) {
    if (renderer) SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_BLEND);  // for what has no texture
}
Painter::~Painter() = default;

void Painter::Begin(const Matrix& toPixels, Rect pixels) {
    Flush();
    _all = pixels;
    _toPixels = _place = toPixels;
    _clips.clear();
    SetClip();
    Shade = {};
}

void Painter::Flush() {
    Batch& b = *_batch;
    if (!b.indices.empty())
        SDL_RenderGeometry(_renderer, b.texture, b.corners.data(), int(b.corners.size()), b.indices.data(),
                           int(b.indices.size()));
    b.corners.clear(), b.indices.clear();
}

void Painter::Send(const Texture* texture, bool wholePixels, bool opaque) {
    if (!Effects.empty()) {
        const Matrix back = _place.Inverse();
        for (Vertex& v : _corners) v.position = back(v.position);
        for (auto* effect : Effects) effect->Modify(_corners);
        for (Vertex& v : _corners) v.position = _place(v.position);
    }
    // Upright edges on whole pixels stay sharp and leave no gaps.
    if (wholePixels && _place.b == 0 && _place.c == 0)
        for (Vertex& v : _corners) v.position = {std::round(v.position.x), std::round(v.position.y)};
    if (_rasterizer) {
        _rasterizer->Draw(texture ? &texture->inMemory : nullptr, _corners, opaque);
        return _corners.clear();
    }
    Batch& batch = *_batch;
    if (auto* const onCard = texture ? texture->onCard.get() : nullptr; batch.texture != onCard) {
        Flush();
        batch.texture = onCard;
    }
    for (std::size_t i = 0; i + 3 < _corners.size(); i += 4) {
        const int first = int(batch.corners.size());
        for (const Vertex& v : std::span(_corners).subspan(i, 4))
            batch.corners.push_back({{v.position.x, v.position.y}, {v.r, v.g, v.b, v.a}, {v.uv.x, v.uv.y}});
        for (const int k : {0, 1, 2, 0, 2, 3}) batch.indices.push_back(first + k);
    }
    _corners.clear();
}

// ── clipping

void Painter::PushClip(Rect area) {
    const Rect clip = Around(_place, area);
    Flush();
    _clips.push_back(_clips.empty() ? clip : clip.Intersect(_clips.back()));
    SetClip();
}

void Painter::PopClip() {
    Flush();
    _clips.pop_back();
    SetClip();
}

void Painter::SetClip() {
    const Rect clip = _clips.empty() ? _all : _clips.back();
    const int x = int(std::lround(clip.x)), y = int(std::lround(clip.y));
    const int right = int(std::lround(clip.Right())), bottom = int(std::lround(clip.Top()));
    if (_rasterizer) return _rasterizer->SetClip(x, y, right, bottom);
    const SDL_Rect pixels{x, y, right - x, bottom - y};
    SDL_RenderSetClipRect(_renderer, _clips.empty() ? nullptr : &pixels);
}

Rect Painter::Visible() const {
    const Rect pixels = _clips.empty() ? _all : _clips.back();
    return Around(_place.Inverse(), pixels);
}

Vec2 Painter::WholePixels(Vec2 onCanvas) const {
    const Vec2 p = _toPixels(onCanvas);
    return _toPixels.Inverse()({std::round(p.x), std::round(p.y)});
}

// ── pictures

void Painter::Add(const Sprite& sprite, Rect area, Rect part, Color color) {
    if (area.w <= 0 || area.h <= 0) return;
    const Vec2 page = sprite.texture < 0 ? Vec2{1, 1} : _textures.PageSize(sprite.texture);
    const float u0 = part.x / page.x, v0 = part.y / page.y, u1 = part.Right() / page.x, v1 = part.Top() / page.y;
    Vertex v;
    v.SetColor(color * Shade);
    const auto corner = [&](float x, float y, float u, float w) {
        v.position = _place({x, y});
        v.uv = {u, w};
        _corners.push_back(v);
    };
    corner(area.x, area.Top(), u0, v0);
    corner(area.Right(), area.Top(), u1, v0);
    corner(area.Right(), area.y, u1, v1);
    corner(area.x, area.y, u0, v1);
}

void Painter::Add(const Sprite& sprite, const Matrix& place, Color color) {
    const Matrix before = _place;
    _place = _place * place;
    const Rect trim = sprite.trim;
    Add(sprite, {trim.x - sprite.pivot.x * sprite.size.x, trim.y - sprite.pivot.y * sprite.size.y, trim.w, trim.h},
        sprite.region, color);
    _place = before;
}

void Painter::Box(Rect area, Color color) {
    static const Sprite white{.texture = -1};
    Add(white, area, {}, color);
    Send(nullptr, true);
}

namespace {
// The part of an area that a sprite's pixels cover.
Rect Covered(const Sprite& s, Rect area) {
    const Vec2 scale{area.w / s.size.x, area.h / s.size.y};
    return {area.x + s.trim.x * scale.x, area.y + s.trim.y * scale.y, s.trim.w * scale.x, s.trim.h * scale.y};
}
}  // namespace

void Painter::Picture(const Sprite& sprite, Rect area, Color color) {
    if (sprite.IsSliced()) return Sliced(sprite, area, color);
    Add(sprite, Covered(sprite, area), sprite.region, color);
    Send(_textures.Page(sprite.texture), true, sprite.opaque && color.a * Shade.a >= 1);
}

void Painter::Picture(const Sprite& sprite, const Matrix& place, Color color) {
    Add(sprite, place, color);
    Send(_textures.Page(sprite.texture), false);
}

void Painter::Silhouette(const Sprite& sprite, const Matrix& place, Color color) {
    Add(sprite, place, color);
    Send(_textures.WhitePage(sprite.texture), false);
}

void Painter::Sliced(const Sprite& s, Rect area, Color color) {
    if (!s.IsSliced()) return Picture(s, area, color);
    float left = s.left, right = s.right, top = s.top, bottom = s.bottom;
    if (left + right >= s.size.x) left = s.size.x, right = 0;  // of fixed width: one column without a joint
    if (top + bottom >= s.size.y) top = s.size.y, bottom = 0;
    const float narrow = std::min(1.f, area.w / std::max(left + right, 1.f)),
                low = std::min(1.f, area.h / std::max(top + bottom, 1.f));
    const bool column = left == s.size.x, row = top == s.size.y;
    const float xs[] = {area.x, column ? area.Right() : area.x + left * narrow,
                        column ? area.Right() : area.Right() - right * narrow, area.Right()};
    const float ys[] = {area.Top(), row ? area.y : area.Top() - top * low, row ? area.y : area.y + bottom * low,
                        area.y};
    const float us[] = {s.region.x, s.region.x + left * s.scale, s.region.Right() - right * s.scale, s.region.Right()};
    const float vs[] = {s.region.y, s.region.y + top * s.scale, s.region.Top() - bottom * s.scale, s.region.Top()};
    for (int j = 0; j < 3; j++)
        for (int i = 0; i < 3; i++)
            Add(s, {xs[i], ys[j + 1], xs[i + 1] - xs[i], ys[j] - ys[j + 1]},
                {us[i], vs[j], us[i + 1] - us[i], vs[j + 1] - vs[j]}, color);
    Send(_textures.Page(s.texture), true);
}

void Painter::Tiled(const Sprite& s, Rect area, Color color) {
    if (s.IsSliced()) return Sliced(s, area, color);  // fills any area by itself
    if (s.size.x <= 0 || s.size.y <= 0) return;
    for (float y = area.y; y < area.Top(); y += s.size.y)
        for (float x = area.x; x < area.Right(); x += s.size.x) {
            const Rect whole = Covered(s, {x, y, s.size.x, s.size.y}), part = whole.Intersect(area);
            const float w = s.region.w / whole.w, h = s.region.h / whole.h;
            Add(s, part, {s.region.x, s.region.y + (whole.Top() - part.Top()) * h, part.w * w, part.h * h}, color);
        }
    // All at once, so that effects see one picture.
    Send(_textures.Page(s.texture), true, s.opaque && color.a * Shade.a >= 1);
}

void Painter::Filled(const Sprite& s, Rect area, Fill fill, float amount, Color color) {
    amount = std::clamp(amount, 0.f, 1.f);
    if (amount == 1) return Picture(s, area, color);
    const Rect shown{area.x, area.y, area.w * (fill == Fill::Horizontal ? amount : 1),
                     area.h * (fill == Fill::Vertical ? amount : 1)};
    if (s.IsSliced()) return Sliced(s, shown, color);  // a bar keeps its round end
    const Rect r = s.region, whole = Covered(s, area);
    if (fill != Fill::Radial) {
        const Rect part = whole.Intersect(shown);
        const float w = r.w * part.w / whole.w, h = r.h * part.h / whole.h;
        Add(s, part, {r.x, r.Top() - h, w, h}, color);
    } else {
        // A fan around the middle, from the top clockwise along the edge; its corners are those of the rectangle.
        const Vec2 page = _textures.PageSize(s.texture);
        Vertex v;
        v.SetColor(color * Shade);
        const auto point = [&](Vec2 share) {  // 0 to 1 from the upper left
            v.position = _place({whole.x + share.x * whole.w, whole.Top() - share.y * whole.h});
            v.uv = {(r.x + share.x * r.w) / page.x, (r.y + share.y * r.h) / page.y};
            _corners.push_back(v);
        };
        const auto edge = [](float turn) {  // turn 0 to 8: eighths of the way around
            const float a = turn * std::numbers::pi_v<float> / 4, x = std::sin(a), y = -std::cos(a),
                        out = .5f / std::max(std::abs(x), std::abs(y));
            return Vec2{.5f + x * out, .5f + y * out};
        };
        for (float from = 0, end = amount * 8; from < end; from += 2) {
            point({.5f, .5f});
            point(edge(from));
            point(edge(std::min(end, from + 1)));
            point(edge(std::min(end, from + 2)));
        }
    }
    Send(_textures.Page(s.texture), fill != Fill::Radial);
}

void Painter::Quads(int texture, std::span<const Vertex> corners) {
    for (Vertex v : corners) {
        v.position = _place(v.position);
        v.SetColor(Color{float(v.r) / 255, float(v.g) / 255, float(v.b) / 255, float(v.a) / 255} * Shade);
        _corners.push_back(v);
    }
    Send(texture < 0 ? nullptr : _textures.Page(texture), false);
}

void Painter::Together(float alpha, Rect area, const std::function<void()>& draw) {
    if (alpha <= 0) return;
    // What was drawn onto nothing holds colours that are multiplied with their alpha already.
    static const SDL_BlendMode onTop =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    SDL_Texture* const sheet = alpha < 1 && !_together ? _textures.Sheet(int(_all.w), int(_all.h)) : nullptr;
    // In a group within a group, parts fade one by one.
    if (_rasterizer ? alpha >= 1 || _together : !sheet || SDL_SetTextureBlendMode(sheet, onTop) != 0) {
        const float before = std::exchange(Shade.a, Shade.a * alpha);
        draw();
        Shade.a = before;
        return;
    }
    const Rect around = Around(_place, area);
    const Rect part =
        Rect{std::floor(around.x), std::floor(around.y), std::ceil(around.w) + 1, std::ceil(around.h) + 1}.Intersect(
            _clips.empty() ? _all : _clips.back());
    if (part.w <= 0 || part.h <= 0) return;

    const auto drawUnshaded = [&] {
        const Color shade = std::exchange(Shade, Color{});
        _together = true;
        draw();
        _together = false;
        Shade = shade;
    };
    Flush();
    _clips.push_back(part);
    if (_rasterizer) {
        SetClip();
        _rasterizer->BeginGroup();
        drawUnshaded();
        Vertex tint;
        tint.SetColor(Shade * Color{1, 1, 1, alpha});
        _rasterizer->EndGroup(tint);
        return PopClip();
    }
    SDL_Texture* const target = SDL_GetRenderTarget(_renderer);
    SDL_SetRenderTarget(_renderer, sheet);
    SetClip();
    SDL_SetRenderDrawColor(_renderer, 0, 0, 0, 0);
    SDL_RenderClear(_renderer);
    drawUnshaded();
    Flush();
    SDL_SetRenderTarget(_renderer, target);
    _clips.pop_back();
    SetClip();
    Vertex share;
    share.SetColor(Shade * Color{1, 1, 1, alpha} * Color{Shade.a * alpha, Shade.a * alpha, Shade.a * alpha, 1});
    SDL_SetTextureColorMod(sheet, share.r, share.g, share.b);
    SDL_SetTextureAlphaMod(sheet, share.a);
    const SDL_Rect from{int(part.x), int(part.y), int(part.w), int(part.h)};
    SDL_RenderCopy(_renderer, sheet, &from, &from);
}

void Painter::Text(const TextLayout& layout, Vec2 topLeft, Color color, float outline, Color outlineColor) {
    const float scale = std::hypot(_place.a, _place.b);
    if (scale <= 0) return;
    // Glyphs are kept in few sizes, so that a dialog that grows while it opens does not fill the texture with each
    // step.
    const float canvas = std::hypot(_toPixels.a, _toPixels.b),
                drawn = canvas * std::exp2(std::round(std::log2(scale / canvas)));
    const float stretch = scale / drawn;
    const bool exact = std::abs(stretch - 1) < .01f && _place.b == 0;
    const Matrix turn{_place.a / scale, _place.b / scale, _place.c / scale, _place.d / scale};

    const auto add = [&](const Glyph& g, float edge, Color c) {
        Vec2 pen = _place(topLeft + g.at);
        float fraction = 0;
        if (exact) {
            pen = {std::floor(pen.x * 4 + .5f) / 4, std::round(pen.y)};
            fraction = pen.x - std::floor(pen.x);
            pen.x = std::floor(pen.x);
        }
        const auto* shape = _textures.Glyph(g.id, g.face, g.size * drawn, edge * drawn, fraction);
        if (!shape) return false;
        const auto& p = shape->place;
        if (p.w == 0) return true;
        Vertex v;
        v.SetColor(c * Shade);
        const auto corner = [&](int x, int y) {
            v.position = pen + turn({(shape->left + float(x)) * stretch, (shape->top - float(y)) * stretch});
            v.uv = Vec2{float(p.x + x), float(p.y + y)} * (1 / float(_textures.GlyphsSize()));
            _corners.push_back(v);
        };
        corner(0, 0), corner(p.w, 0), corner(p.w, p.h), corner(0, p.h);
        return true;
    };
    const auto addAll = [&] {
        _corners.clear();
        if (outline > 0)
            for (const Glyph& g : layout.glyphs)
                if (!add(g, outline, outlineColor.WithAlpha(outlineColor.a * color.a))) return false;
        for (const Glyph& g : layout.glyphs)
            if (!add(g, 0, g.color ? g.color->WithAlpha(g.color->a * color.a) : color)) return false;
        return true;
    };
    for (int tries = 0; !addAll() && tries < 3; tries++) {
        Flush();
        _textures.StartGlyphsOver();
    }
    Send(_textures.Glyphs(), false);
}

}  // namespace pelmora::engine
