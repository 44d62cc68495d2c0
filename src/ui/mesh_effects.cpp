#include "ui/mesh_effects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace pelmora {

using engine::Color;
using engine::Vec2;
using engine::Vertex;

namespace {

struct Range {
    explicit Range(const std::vector<Vertex>& quads) : min(quads[0].position), max(min) {
        for (const auto& v : quads) {
            min = {std::min(min.x, v.position.x), std::min(min.y, v.position.y)};
            max = {std::max(max.x, v.position.x), std::max(max.y, v.position.y)};
        }
    }
    Color At(Vec2 place, const GradientParameters& g) const {
        const bool across = g.Direction == GradientDirection::Horizontal;
        const float length = across ? max.x - min.x : max.y - min.y;
        const float way = across ? place.x - min.x : max.y - place.y, t = length > 0 ? way / length : 0;
        const auto mix = [&](float a, float b) { return engine::Lerp(a, b, t); };
        return {mix(g.Color1.r, g.Color2.r), mix(g.Color1.g, g.Color2.g), mix(g.Color1.b, g.Color2.b),
                mix(g.Color1.a, g.Color2.a)};
    }
    Vec2 min, max;
};

void Multiply(Vertex& v, Color by) {
    v.SetColor(Color{float(v.r) / 255, float(v.g) / 255, float(v.b) / 255, float(v.a) / 255} * by);
}

Vec2 Within(Vec2 distance) {
    constexpr float most = Shadow::kMaxEffectDistance;
    return {std::clamp(distance.x, -most, most), std::clamp(distance.y, -most, most)};
}

}  // namespace

void Gradient::Modify(std::vector<Vertex>& quads) {
    if (quads.empty()) return;
    const Range range(quads);
    for (auto& v : quads) Multiply(v, range.At(v.position, *this));
}

void Shadow::Modify(std::vector<Vertex>& quads, std::initializer_list<Vec2> sides) {
    _result.clear();
    _result.reserve(quads.size() * (sides.size() + 1));
    for (const Vec2 side : sides)
        for (Vertex v : quads) {
            const int alpha = v.a;
            v.position = v.position + Within(EffectDistance) * side;
            v.SetColor(EffectColor);
            if (UseGraphicAlpha) v.a = uint8_t(v.a * alpha / 255);
            _result.push_back(v);
        }
    _result.insert(_result.end(), quads.begin(), quads.end());
    quads.swap(_result);
}

void GraphicEffect::Modify(std::vector<Vertex>& quads) {
    if (quads.empty()) return;
    const Range range(quads);
    const int circles = std::max(1, Outline.CircleCount), first = std::max(2, Outline.FirstSample),
              more = std::max(1, Outline.SampleIncrement);
    _result.clear();
    _result.reserve(quads.size() * size_t(circles * first + more * circles * (circles - 1) / 2 + 1));
    for (int circle = 1; circle <= circles; circle++) {
        const int samples = first + (circle - 1) * more;
        const float step = 2 * std::numbers::pi_v<float> / float(samples);
        float angle = circle % 2 ? step / 2 : 0;
        for (int i = 0; i < samples; i++, angle += step) {
            const Vec2 way = Within(Outline.EffectDistance) * (float(circle) / float(circles)) *
                             Vec2{std::cos(angle), std::sin(angle)};
            for (Vertex v : quads) {
                const int alpha = v.a;
                v.position = v.position + way;
                if (Outline.Gradient || Outline.UseGraphicAlpha) v.SetColor(Outline.EffectColor);
                if (Outline.Gradient) Multiply(v, range.At(v.position, *Outline.Gradient));
                if (Outline.UseGraphicAlpha) v.a = uint8_t(v.a * alpha / 255);
                _result.push_back(v);
            }
        }
    }
    for (Vertex v : quads) {
        if (Gradient) Multiply(v, range.At(v.position, *Gradient));
        _result.push_back(v);
    }
    quads.swap(_result);
}

}  // namespace pelmora
