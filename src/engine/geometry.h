// Scene and canvas coordinates: x grows to the right, y UPWARD. Depth z: smaller is nearer to the eye.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace pelmora::engine {

struct Vec2 {
    float x = 0, y = 0;
    bool operator==(const Vec2&) const = default;
    Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    Vec2 operator*(float f) const { return {x * f, y * f}; }
    Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;
    Vec3() = default;
    Vec3(float px, float py, float pz = 0) : x(px), y(py), z(pz) {}
    Vec3(Vec2 v, float pz = 0) : x(v.x), y(v.y), z(pz) {}
    operator Vec2() const { return {x, y}; }
    bool operator==(const Vec3&) const = default;
    Vec3 operator+(Vec3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vec3 operator-(Vec3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vec3 operator*(float f) const { return {x * f, y * f, z * f}; }
};

struct Rect {  // x, y: the lower left corner
    float x = 0, y = 0, w = 0, h = 0;
    bool operator==(const Rect&) const = default;
    float Right() const { return x + w; }
    float Top() const { return y + h; }
    Vec2 Center() const { return {x + w / 2, y + h / 2}; }
    Vec2 Size() const { return {w, h}; }
    bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + w && p.y < y + h; }
    Vec2 Clip(Vec2 p) const { return {std::clamp(p.x, x, Right()), std::clamp(p.y, y, Top())}; }
    Rect Union(Rect o) const {
        const float l = std::min(x, o.x), b = std::min(y, o.y);
        return {l, b, std::max(Right(), o.Right()) - l, std::max(Top(), o.Top()) - b};
    }
    Rect Intersect(Rect o) const {
        const float l = std::max(x, o.x), b = std::max(y, o.y);
        return {l, b, std::max(0.f, std::min(Right(), o.Right()) - l), std::max(0.f, std::min(Top(), o.Top()) - b)};
    }
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
    Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    Color operator+(Color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    Color operator-(Color o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
    }
};

// Maps local to world: x' = a x + c y + x0, y' = b x + d y + y0.
struct Matrix {
    float a = 1, b = 0, c = 0, d = 1, x0 = 0, y0 = 0;
    Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + x0, b * p.x + d * p.y + y0}; }
    Matrix operator*(const Matrix& m) const {
        return {a * m.a + c * m.b, b * m.a + d * m.b,        a * m.c + c * m.d,
                b * m.c + d * m.d, a * m.x0 + c * m.y0 + x0, b * m.x0 + d * m.y0 + y0};
    }
    Matrix Inverse() const {
        const float det = a * d - b * c, i = det == 0 ? 0 : 1 / det;
        return {d * i, -b * i, -c * i, a * i, (c * y0 - d * x0) * i, (b * x0 - a * y0) * i};
    }
};

// The box around a rectangle's corners where the matrix puts them.
inline Rect Around(const Matrix& place, Rect r) {
    const Vec2 p[] = {place({r.x, r.y}), place({r.Right(), r.y}), place({r.x, r.Top()}), place({r.Right(), r.Top()})};
    const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
    const auto [low, high] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
    return {left, low, right - left, high - low};
}

inline float Lerp(float from, float to, float t) {
    return from + (to - from) * std::clamp(t, 0.f, 1.f);
}

}  // namespace pelmora::engine
