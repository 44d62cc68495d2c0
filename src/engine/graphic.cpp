#include "engine/graphic.h"

#include <cmath>
#include <numbers>

#include "engine/engine.h"
#include "engine/layout.h"
#include "engine/painter.h"

namespace pelmora::engine {

// ── pictures

void Image::SetNativeSize() {
    if (Picture) Object().Rect()->SetSize(Picture->size);
}

Vec2 Image::PreferredSize(float) const {
    return Picture ? Picture->size : Vec2{};
}

void Image::Draw(Painter& painter) {
    Rect area = Object().Rect()->Rect();
    if (!Picture) return Plain ? painter.Box(area, Tint) : void();
    if (PreserveAspect && area.w > 0 && area.h > 0) {
        const float scale = std::min(area.w / Picture->size.x, area.h / Picture->size.y);
        const Vec2 size = Picture->size * scale, middle = area.Center();
        area = {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
    }
    switch (Type) {
        case Kind::Simple:
            return painter.Picture(*Picture, area, Tint);
        case Kind::Sliced:
            return painter.Sliced(*Picture, area, Tint);
        case Kind::Tiled:
            return painter.Tiled(*Picture, area, Tint);
        case Kind::FillHorizontal:
            return painter.Filled(*Picture, area, Painter::Fill::Horizontal, FillAmount, Tint);
        case Kind::FillVertical:
            return painter.Filled(*Picture, area, Painter::Fill::Vertical, FillAmount, Tint);
        case Kind::FillRadial:
            return painter.Filled(*Picture, area, Painter::Fill::Radial, FillAmount, Tint);
    }
}

// ── texts

void Text::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _drawn.box = _measured.box = {-1, -1};
    MarkLayout(Object());
}

TextStyle Text::Style() const {
    const auto& fonts = Engine().Fonts();
    return {float(Size), 1, Alignment, LineSpacing, Face.value_or(fonts.Face), Rich};
}

Vec2 Text::PreferredSize(float width) const {
    const Vec2 box{Wrap ? width : 0, 0};
    if (const auto style = Style(); _measured.box != box || _measured.style != style)
        _measured = {style, box, 0, Engine().Fonts().Lay(_text, style, box.x)};
    return _measured.layout.size;
}

const TextLayout& Text::Layout() const {
    const Vec2 box = Object().Rect()->Size();
    TextStyle style = Style();
    if (_drawn.box == box && _drawn.style == style && _drawn.minSize == MinSize) return _drawn.layout;
    _drawn = {style, box, MinSize, {}};
    for (int size = Size;; size--) {
        style.shrink = float(size) / float(Size);
        _drawn.layout = Engine().Fonts().Lay(_text, style, Wrap ? std::max(box.x, 1.f) : 0);
        const Vec2 needs = _drawn.layout.size;
        if (MinSize <= 0 || size <= MinSize || (needs.x <= box.x + .5f && needs.y <= box.y + .5f)) return _drawn.layout;
    }
}

Vec2 Text::Origin() const {
    const Vec2 size = Layout().size;
    const Rect box = Object().Rect()->Rect();
    const int column = int(Alignment) % 3, row = int(Alignment) / 3;
    return {box.x + (box.w - size.x) * float(column) / 2, box.Top() - (box.h - size.y) * float(row) / 2};
}

int Text::BytesThatFit(Vec2 box) const {
    PreferredSize(box.x);
    const auto& layout = _measured.layout;
    for (const Glyph& g : layout.glyphs)
        // A line is in when its whole height is.
        if (float(g.line + 1) * layout.size.y / float(layout.lines) > box.y + .5f ||
            (!Wrap && g.at.x + g.size > box.x + .5f))
            return g.byte;
    return int(_text.size());
}

void Text::Draw(Painter& painter) {
    if (!_text.empty()) painter.Text(Layout(), Origin(), Tint, Outline, OutlineColor);
}

// ── the world

void SpriteRenderer::Draw(Painter& painter) {
    if (Picture) painter.Picture(*Picture, Matrix(), Tint);
}

void TileMesh::Set(int tile, SpriteRef picture, Vec2 center, Vec2 size) {
    _tiles[std::size_t(tile)] = {std::move(picture), {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y}};
}

void TileMesh::Draw(Painter& painter) {
    const Rect seen = painter.Visible();
    for (const Tile& t : _tiles)
        if (t.shown && t.picture && t.area.x < seen.Right() && t.area.Right() > seen.x && t.area.y < seen.Top() &&
            t.area.Top() > seen.y)
            painter.Picture(*t.picture, t.area, Tint);
}

void Darkness::Draw(Painter& painter) {
    // Rings around the hole: light inside, the soft edge, then plain darkness out to the area's border.
    constexpr int kSteps = 12, kRings = 4;  // to a quarter of a circle, and to the soft edge
    const Rect seen = painter.Visible(), area = Area.Intersect(seen);
    if (area.w <= 0 || area.h <= 0) return;
    const Rect outside{Hole.x - Blur, Hole.y - Blur, Hole.w + 2 * Blur, Hole.h + 2 * Blur};
    if (Hole.w <= 0 || Hole.h <= 0 || outside.Intersect(area).w <= 0 || outside.Intersect(area).h <= 0)
        return painter.Box(area, Tint);

    // All in one list: edges that meet leave no gap.
    painter.PushClip(area);
    std::vector<Vertex> quads;
    const auto add = [&](Vec2 p, float alpha) {
        Vertex v{p};
        v.SetColor(Tint.WithAlpha(Tint.a * alpha));
        quads.push_back(v);
    };
    const auto box = [&](float x, float y, float right, float top) {
        add({x, top}, 1), add({right, top}, 1), add({right, y}, 1), add({x, y}, 1);
    };
    const float l = std::min(area.x, outside.x), r = std::max(area.Right(), outside.Right());
    box(l, outside.Top(), r, std::max(area.Top(), outside.Top()));
    box(l, std::min(area.y, outside.y), r, outside.y);
    box(l, outside.y, outside.x, outside.Top());
    box(outside.Right(), outside.y, r, outside.Top());

    const float round = std::min({Round, Hole.w / 2, Hole.h / 2});
    const auto point = [&](int corner, int step, float grow) {  // counter-clockwise from the upper right
        const float a = (float(corner) + float(step) / kSteps) * std::numbers::pi_v<float> / 2;
        const Vec2 middle{corner == 0 || corner == 3 ? Hole.Right() - round : Hole.x + round,
                          corner < 2 ? Hole.Top() - round : Hole.y + round};
        return middle + Vec2{std::cos(a), std::sin(a)} * (round + grow);
    };
    for (int corner = 0; corner < 4; corner++)
        for (int step = 0; step <= kSteps; step++) {
            const int nextCorner = step < kSteps ? corner : (corner + 1) % 4, nextStep = step < kSteps ? step + 1 : 0;
            for (int ring = 0; ring < kRings; ring++) {
                const float near = float(ring) / kRings, far = float(ring + 1) / kRings;
                const float light = near * near * (3 - 2 * near),
                            dark = far * far * (3 - 2 * far);  // softer than a straight ramp
                add(point(corner, step, near * Blur), light), add(point(corner, step, far * Blur), dark);
                add(point(nextCorner, nextStep, far * Blur), dark),
                    add(point(nextCorner, nextStep, near * Blur), light);
            }
            const Vec2 out = point(corner, step, Blur), out2 = point(nextCorner, nextStep, Blur);
            const Vec2 edge{corner == 0 || corner == 3 ? outside.Right() : outside.x,
                            corner < 2 ? outside.Top() : outside.y};
            if (nextCorner == corner) add(out, 1), add(edge, 1), add(edge, 1), add(out2, 1);
        }
    painter.Quads(-1, quads);
    painter.PopClip();
}

}  // namespace pelmora::engine
