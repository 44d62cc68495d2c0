/*
 * Draws quads, with or without a texture, into a picture in memory, blending premultiplied pixels
 * four at a time. Draw picks a path for each quad: FillUpright for textured rectangles parallel to
 * the axes, otherwise Fill, with the quad whole or cut into two triangles. Both work row by row
 * and hand BlendRow a small function that yields four source pixels at an offset. Clear must come
 * first, since it sets up the picture, the row buffers and the clip. BeginGroup swaps in a second
 * sheet to draw on, and EndGroup lays that over the picture with a tint.
 */
#include "engine/rasterizer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace pelmora::engine {

namespace {

// Four pixels at a time, in the compiler's vector types, which every processor has instructions for.
using FourPixels = uint32_t __attribute__((vector_size(16)));
using FourInts = int32_t __attribute__((vector_size(16)));
using FourFloats = float __attribute__((vector_size(16)));
using TwoLongs = uint64_t __attribute__((vector_size(16)));
// Two channels of each of four pixels, with room for a product.
using Channels = uint16_t __attribute__((vector_size(16)));

constexpr FourFloats kLanes = {0, 1, 2, 3};

Channels BlueRed(FourPixels p) {
    return Channels(p) & 255;
}
Channels GreenAlpha(FourPixels p) {
    return Channels(p) >> 8;
}
// Copies a value below 65536 into both halves of its pixel, so that one factor serves both
// channels there.
Channels InBoth(FourPixels value) {
    return Channels(value | value << 16);
}
// Takes products, which are 256 times too large.
FourPixels JoinProducts(Channels blueRed, Channels greenAlpha) {
    // Blue and red move down by 8 bits; green and alpha already have their high bytes in the right
    // place.
    return FourPixels(blueRed >> 8 | (greenAlpha & 0xff00));
}
bool AreAllZero(FourPixels p) {
    return __builtin_reduce_and(p == 0) != 0;
}
template <class Value = FourPixels>
Value LoadAs(const void* from) {
    Value value;
    // Copying bytes lets the address be one that is not aligned to 16.
    std::memcpy(&value, from, sizeof value);
    return value;
}
FourFloats ClampFour(FourFloats v, float least, float most) {
    v = v > least ? v : least;
    return v < most ? v : most;
}

FourPixels Tinted(FourPixels p, FourPixels tint) {
    // Adding 1 makes a tint of 255 exact: 200 * 256 / 256 stays 200. The largest product, 255 *
    // 256, still fits 16 bits.
    return JoinProducts(BlueRed(p) * (BlueRed(tint) + 1), GreenAlpha(p) * (GreenAlpha(tint) + 1));
}
FourPixels Over(FourPixels top, FourPixels below) {
    // Needs premultiplied colours. Alpha 0 gives 256 and keeps what is below exactly; alpha 128
    // over 255 gives at most 128 + 127 = 255, so no channel spills into the next.
    const Channels rest = 256 - InBoth(top >> 24);
    return top + JoinProducts(BlueRed(below) * rest, GreenAlpha(below) * rest);
}

// The share of `b` is told in 256ths.
FourPixels Mixed(FourPixels a, FourPixels b, Channels share) {
    // A negative difference wraps around, but the sum comes out right: from 200 to 100 at share 64
    // is 51200 - 6400 = 44800, which is 175 after the division.
    const auto mix = [&](Channels from, Channels to) -> Channels { return (from << 8) + (to - from) * share; };
    return JoinProducts(mix(BlueRed(a), BlueRed(b)), mix(GreenAlpha(a), GreenAlpha(b)));
}

// Four texels, and their right neighbours.
struct TexelPairs {
    TexelPairs(const uint32_t* texels, FourInts at) {
        // One load of 8 bytes fetches a texel and its right neighbour, so `at` must not be
        // negative nor the last texel of the texture.
        const auto pair = [&](int lane) { return LoadAs<uint64_t>(texels + uint32_t(at[lane])); };
        const auto a = FourPixels(TwoLongs{pair(0), pair(1)}), b = FourPixels(TwoLongs{pair(2), pair(3)});
        left = __builtin_shufflevector(a, b, 0, 2, 4, 6), right = __builtin_shufflevector(a, b, 1, 3, 5, 7);
    }
    FourPixels left, right;
};

// The places are told in 256ths of a texel. Most of a drawing is transparent or plain, and needs no mixing.
[[gnu::always_inline]] inline FourPixels Linear(const uint32_t* texels, FourInts u) {
    // A place of 640 is texel 2 with share 128, halfway to texel 3.
    const TexelPairs p(texels, u >> 8);
    return AreAllZero(p.left ^ p.right) ? p.left : Mixed(p.left, p.right, InBoth(FourPixels(u & 255)));
}
[[gnu::always_inline]] inline FourPixels Bilinear(const uint32_t* texels, int width, FourInts u, FourInts v) {
    const FourInts at = (v >> 8) * width + (u >> 8);
    const TexelPairs upper(texels, at), lower(texels + width, at);
    // True only if all four texels around each of the four places are equal; any one of them is
    // then the answer.
    if (AreAllZero((upper.left ^ upper.right) | (lower.left ^ lower.right) | (upper.left ^ lower.left)))
        return upper.left;
    const Channels across = InBoth(FourPixels(u & 255));
    return Mixed(Mixed(upper.left, upper.right, across), Mixed(lower.left, lower.right, across),
                 InBoth(FourPixels(v & 255)));
}

// `source(i)` gives the pixels i to i + 3. Up to three pixels behind the row are read and written back as they were.
template <class Source>
void BlendRow(uint32_t* row, int count, Source source) {
    const auto put = [row](int i, FourPixels p) {
        // Where all four are fully opaque, what lies below need not be read.
        if (!AreAllZero(~p >> 24)) p = Over(p, LoadAs(row + i));
        std::memcpy(row + i, &p, sizeof p);
    };
    int i = 0;
    for (; i + 4 <= count; i += 4)
        if (const FourPixels p = source(i); !AreAllZero(p)) put(i, p);
    // With 6 pixels, the second group keeps two and zeroes the others; their alpha of 0 makes Over
    // write back what was there.
    if (i < count) put(i, source(i) & FourPixels(FourInts{0, 1, 2, 3} < count - i));
}
template <class Source>
void BlendRow(uint32_t* row, int count, uint32_t tint, Source source) {
    if (tint == 0xffffffff) return BlendRow(row, count, source);
    BlendRow(row, count, [=](int i) { return Tinted(source(i), tint + FourPixels{}); });
}

// A value that changes evenly over a triangle.
struct Slope {
    float first = 0, across = 0, down = 0;  // at the first corner; for each pixel from there
    Slope() = default;
    template <class Value>
    Slope(std::span<const Vertex> corners, Value value) : first(value(corners[0])) {
        const Vec2 b = corners[1].position - corners[0].position, c = corners[2].position - corners[0].position;
        // `area` is twice the signed area and must not be zero. For b = (10, 0) and c = (0, 20), a
        // value rising by 50 towards b and 40 towards c gives 5 across and 2 down. A fourth corner
        // is not looked at, so it must complete a parallelogram.
        const float toB = value(corners[1]) - first, toC = value(corners[2]) - first, area = b.x * c.y - c.x * b.y;
        across = (toB * c.y - toC * b.y) / area;
        down = (toC * b.x - toB * c.x) / area;
    }
    float At(Vec2 fromFirst) const { return first + across * fromFirst.x + down * fromFirst.y; }
};

// One coordinate in the texture, in texels from the middle of the first. It keeps to the quad's own texels, so that
// no neighbour on the atlas page shines in.
struct TexelAxis : Slope {
    float least = 0, most = 0;
    TexelAxis() = default;
    TexelAxis(std::span<const Vertex> corners, float Vec2::* axis, int size)
        : Slope(corners, [&](const Vertex& v) { return v.uv.*axis * float(size) - .5f; }) {
        const auto [low, high] = std::ranges::minmax(corners, {}, [&](const Vertex& v) { return v.uv.*axis; });
        // The .01 absorbs rounding: edges at 3.999 and 12.001 still give texels 4 to 11. The cap
        // at size - 2 leaves room for the neighbour that is read too, and needs a size of at least
        // 2.
        least = std::clamp(std::floor(low.uv.*axis * float(size) + .01f), 0.f, float(size - 2));
        most = std::clamp(std::ceil(high.uv.*axis * float(size) - .01f) - 1, least, float(size - 2));
    }
    // In 256ths of a texel.
    FourInts Four(float start, int i) const {
        // Clamping comes before the conversion, so the numbers are not negative and adding .5
        // rounds to the nearest.
        return __builtin_convertvector(ClampFour(start + across * (kLanes + float(i)), least, most) * 256 + .5f,
                                       FourInts);
    }
};

uint32_t Premultiplied(const Vertex& v) {
    // The 127 rounds to the nearest: 100 at alpha 128 becomes 12927 / 255 = 50.
    const auto channel = [&](uint32_t value) { return (value * v.a + 127) / 255; };
    return uint32_t(v.a) << 24 | channel(v.r) << 16 | channel(v.g) << 8 | channel(v.b);
}

bool HaveOneColor(std::span<const Vertex> corners) {
    const Vertex& a = corners[0];
    return std::ranges::all_of(corners,
                               [&](const Vertex& v) { return v.r == a.r && v.g == a.g && v.b == a.b && v.a == a.a; });
}

// The first pixel whose middle is not before the place.
int PixelFrom(float place, int least, int most) {
    // Clamps before converting, because Fill passes infinities for rows without an edge. A place
    // of 3.5 gives pixel 3, and 3.6 gives 4.
    const float clamped = std::min(float(most), std::max(float(least), place - .5f));
    return int(clamped) + (float(int(clamped)) < clamped);
}

}  // namespace

void Rasterizer::Clear(int width, int height) {
    if (_picture.width != width || _picture.height != height) _picture = Pixels(width, height);
    std::fill_n(_picture.argb.get(), width * height, 0xff000000);
    // Columns are written in fours, so the last group may reach up to three past the width.
    _columns.resize(size_t(width) + 4);
    for (auto& row : _stretched) row.resize(_columns.size());
    SetClip(0, 0, width, height);
}

void Rasterizer::SetClip(int left, int top, int right, int bottom) {
    // Right is held to at least the new left, so areas that do not overlap give an empty clip and
    // not a negative width.
    _left = std::clamp(left, 0, _picture.width), _right = std::clamp(right, _left, _picture.width);
    _top = std::clamp(top, 0, _picture.height), _bottom = std::clamp(bottom, _top, _picture.height);
}

void Rasterizer::BeginGroup() {
    if (_sheet.width != _picture.width || _sheet.height != _picture.height)
        _sheet = Pixels(_picture.width, _picture.height);
    // Until EndGroup all drawing lands on the sheet. Groups cannot nest, since a second swap would
    // bring the canvas back.
    std::swap(_picture, _sheet);
    // Only the clip is emptied, so it must not grow before EndGroup, or old pixels would be
    // blended in.
    for (int y = _top; y < _bottom; y++)
        std::fill_n(&_picture.argb[size_t(y * _picture.width + _left)], _right - _left, 0);
}

void Rasterizer::EndGroup(const Vertex& tint) {
    std::swap(_picture, _sheet);
    for (int y = _top; y < _bottom; y++) {
        const size_t first = size_t(y * _picture.width + _left);
        // Each pixel of the group is tinted after its shapes have covered one another, which is
        // why they fade as one.
        BlendRow(&_picture.argb[first], _right - _left, Premultiplied(tint),
                 [drawn = &_sheet.argb[first]](int i) { return LoadAs(drawn + i); });
    }
}

void Rasterizer::Draw(const Pixels* texture, std::span<const Vertex> corners, bool isOpaque) {
    // Sampling reads a right and a lower neighbour, so a smaller texture draws nothing.
    if (texture && (texture->width < 2 || texture->height < 2)) return;
    for (; corners.size() >= 4; corners = corners.subspan(4)) {
        const auto quad = corners.first(4);
        const auto isParallel = [&](Vec2 Vertex::* what, float tolerance) {
            // Zero when opposite corners have the same sum, as in a parallelogram; slopes taken
            // from three corners then hold at the fourth.
            const Vec2 off = quad[0].*what + quad[2].*what - quad[1].*what - quad[3].*what;
            return std::abs(off.x) + std::abs(off.y) < tolerance;
        };
        if (HaveOneColor(quad) && isParallel(&Vertex::position, .01f) && isParallel(&Vertex::uv, 1e-5f)) {
            const bool isUpright = quad[0].position.y == quad[1].position.y &&
                                   quad[1].position.x == quad[2].position.x && quad[0].uv.y == quad[1].uv.y &&
                                   quad[1].uv.x == quad[2].uv.x;
            texture&& isUpright ? FillUpright(*texture, quad, isOpaque) : Fill(texture, quad);
        } else {
            // The halves share the diagonal from corner 0 to corner 2, and Fill gives each pixel
            // along it to just one of them.
            const Vertex second[] = {quad[0], quad[2], quad[3]};
            Fill(texture, quad.first(3));
            Fill(texture, second);
        }
    }
}

// Each row of the texture is stretched to the rectangle's width once, for all rows of pixels that need it.
void Rasterizer::FillUpright(const Pixels& texture, std::span<const Vertex> corners, bool isOpaque) {
    const Vec2 a = corners[0].position, c = corners[2].position;
    // Corners 0 and 2 are opposite, and taking the smaller and larger of each coordinate also
    // admits mirrored quads.
    const int x = PixelFrom(std::min(a.x, c.x), _left, _right), top = PixelFrom(std::min(a.y, c.y), _top, _bottom);
    const int count = PixelFrom(std::max(a.x, c.x), _left, _right) - x;
    const int bottom = PixelFrom(std::max(a.y, c.y), _top, _bottom);
    const uint32_t color = Premultiplied(corners[0]);
    if (count <= 0 || bottom <= top || color == 0) return;
    const TexelAxis u(corners, &Vec2::x, texture.width), v(corners, &Vec2::y, texture.height);
    // Slopes count from the first corner, and pixels are sampled at their middles.
    const Vec2 start = Vec2{float(x) + .5f, float(top) + .5f} - a;

    for (int i = 0; i < count; i += 4) {
        const FourInts columns = u.Four(u.At(start), i);
        std::memcpy(&_columns[size_t(i)], &columns, sizeof columns);
    }
    const int first = _columns[0];
    // Texels then match pixels one to one, and rows can be read straight from the texture. Ten
    // pixels from 512 must end at 512 + 9 * 256 = 2816.
    const bool isUnstretched = first % 256 == 0 && _columns[size_t(count - 1)] == first + 256 * (count - 1);
    int kept[2] = {-1, -1};
    const auto stretched = [&](int row) -> const uint32_t* {
        const uint32_t* const texels = &texture.argb[size_t(row * texture.width)];
        if (isUnstretched) return texels + first / 256;
        // Neighbouring rows differ in parity, so upper and lower never share a buffer, and a lower
        // row can serve as the upper one further down.
        uint32_t* const out = _stretched[row % 2].data();
        const int32_t* const columns = _columns.data();
        if (std::exchange(kept[row % 2], row) != row)
            for (int i = 0; i < count; i += 4) {
                const FourPixels p = Linear(texels, LoadAs<FourInts>(columns + i));
                std::memcpy(out + i, &p, sizeof p);
            }
        return out;
    };

    for (int y = top; y < bottom; y++) {
        uint32_t* const row = &_picture.argb[size_t(y * _picture.width + x)];
        const int at = int(std::clamp(v.At(start) + v.down * float(y - top), v.least, v.most) * 256 + .5f);
        const uint32_t* const upper = stretched(at / 256);
        // On a whole row of texels no second row is needed; an opaque, untinted one can be copied
        // without blending.
        if (at % 256 == 0 && isOpaque && color == 0xffffffff) {
            std::copy_n(upper, count, row);
        } else if (at % 256 == 0) {
            BlendRow(row, count, color, [=](int i) { return LoadAs(upper + i); });
        } else {
            const uint32_t* const lower = stretched(at / 256 + 1);
            const Channels share = uint16_t(at % 256) + Channels{};
            BlendRow(row, count, color, [=](int i) { return Mixed(LoadAs(upper + i), LoadAs(lower + i), share); });
        }
    }
}

void Rasterizer::Fill(const Pixels* texture, std::span<const Vertex> corners) {
    const Vec2 origin = corners[0].position, b = corners[1].position - origin, c = corners[2].position - origin;
    // Too thin a shape would make the slopes divide by nearly zero. Written as a negation, the
    // test also turns away places that are not numbers.
    if (!(std::abs(b.x * c.y - c.x * b.y) > 1e-4f)) return;
    const auto [west, east] = std::ranges::minmax(corners, {}, [](const Vertex& v) { return v.position.x; });
    const bool hasOneColor = HaveOneColor(corners);
    if (east.position.x < float(_left) || west.position.x > float(_right) || (hasOneColor && corners[0].a == 0)) return;

    // Each edge runs downward, so that two shapes which share it find the same pixels.
    struct Edge {
        Vec2 top;
        float bottom, slant;
    } edges[4];
    float top = origin.y, bottom = origin.y;
    for (size_t i = 0; i < corners.size(); i++) {
        Vec2 from = corners[i].position, to = corners[(i + 1) % corners.size()].position;
        if (from.y > to.y) std::swap(from, to);
        // A level edge gets slant 0; the row test below never picks it, as its top equals its
        // bottom.
        edges[i] = {from, to.y, to.y > from.y ? (to.x - from.x) / (to.y - from.y) : 0};
        top = std::min(top, from.y), bottom = std::max(bottom, to.y);
    }

    const uint32_t color = Premultiplied(corners[0]);
    Slope channels[4];
    // Colours are premultiplied before they are spread, from blue at 0 to alpha at 3.
    for (int k = 0; k < 4 && !hasOneColor; k++)
        channels[k] = Slope(corners, [&](const Vertex& v) { return float(Premultiplied(v) >> 8 * k & 255); });
    const TexelAxis u = texture ? TexelAxis(corners, &Vec2::x, texture->width) : TexelAxis();
    const TexelAxis v = texture ? TexelAxis(corners, &Vec2::y, texture->height) : TexelAxis();
    const uint32_t* const texels = texture ? texture->argb.get() : nullptr;
    const int stride = texture ? texture->width : 0;

    for (int y = PixelFrom(top, _top, _bottom), end = PixelFrom(bottom, _top, _bottom); y < end; y++) {
        const float middle = float(y) + .5f;
        float left = INFINITY, right = -INFINITY;
        // The top counts and the bottom does not, so a row through a corner is not taken twice by
        // stacked shapes. Leftmost and rightmost crossings suffice because the shapes are convex.
        for (const Edge& edge : std::span(edges, corners.size()))
            if (middle >= edge.top.y && middle < edge.bottom) {
                const float x = edge.top.x + (middle - edge.top.y) * edge.slant;
                left = std::min(left, x), right = std::max(right, x);
            }
        const int x = PixelFrom(left, _left, _right), count = PixelFrom(right, _left, _right) - x;
        if (count <= 0) continue;
        uint32_t* const row = &_picture.argb[size_t(y * _picture.width + x)];
        const Vec2 start = Vec2{float(x) + .5f, middle} - origin;

        const auto colorsAt = [&](int i) {
            FourPixels colors{};
            FourFloats most = 255 + FourFloats{};
            // Alpha comes first to set the limit. Rounding could otherwise lift a colour above it,
            // and the sum in Over would spill into the next channel.
            for (int k = 3; k >= 0; k--) {  // no channel may exceed the alpha
                FourFloats value = ClampFour(channels[k].At(start) + channels[k].across * (kLanes + float(i)), 0, 255);
                value = value < most ? value : most;
                if (k == 3) most = value;
                colors |= FourPixels(__builtin_convertvector(value + .5f, FourInts)) << 8 * k;
            }
            return colors;
        };
        const auto blend = [&](auto source) {
            if (hasOneColor) return BlendRow(row, count, color, source);
            BlendRow(row, count, [&](int i) { return Tinted(source(i), colorsAt(i)); });
        };
        if (!texture) {
            // White with full alpha, so that tinting leaves just the colour.
            blend([](int) { return ~FourPixels{}; });
            continue;
        }
        // The row's starting places are worked out once; each group of four adds only its offset.
        blend([=, u0 = u.At(start), v0 = v.At(start)](int i) {
            return Bilinear(texels, stride, u.Four(u0, i), v.Four(v0, i));
        });
    }
}

}  // namespace pelmora::engine
