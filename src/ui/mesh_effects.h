// Gradients, shadows and outlines of a text or picture: they colour and copy its corners each time it is drawn.
#pragma once
#include "engine/graphic.h"
#include "engine/painter.h"

namespace pelmora {

enum class GradientDirection : int32_t { Vertical = 0, Horizontal = 1 };

// Color1 is at the top or left.
struct GradientParameters {
    GradientDirection Direction = GradientDirection::Vertical;
    engine::Color Color1, Color2;
};

// Multiplies the graphic's own colours.
class Gradient final : public engine::MeshEffect, public GradientParameters {
public:
    void Modify(std::vector<engine::Vertex>& quads) override;
};

class Shadow : public engine::MeshEffect {
public:
    static constexpr float kMaxEffectDistance = 600;
    engine::Color EffectColor{0, 0, 0, .5f};
    engine::Vec2 EffectDistance{1, -1};
    bool UseGraphicAlpha = true;
    void Modify(std::vector<engine::Vertex>& quads) override { Modify(quads, {{1, 1}}); }

protected:
    void Modify(std::vector<engine::Vertex>& quads, std::initializer_list<engine::Vec2> sides);

private:
    std::vector<engine::Vertex> _result;
};

// Four shadows, one at each corner.
class Outline final : public Shadow {
public:
    void Modify(std::vector<engine::Vertex>& quads) override {
        Shadow::Modify(quads, {{1, 1}, {1, -1}, {-1, 1}, {-1, -1}});
    }
};

// Rings of copies, as round as there are samples, which may have a gradient of their own; and a gradient of the
// graphic.
class GraphicEffect final : public engine::MeshEffect {
public:
    struct OutlineParameters {
        engine::Color EffectColor;
        engine::Vec2 EffectDistance{2, -2};
        int32_t CircleCount = 1, FirstSample = 4, SampleIncrement = 2;
        bool UseGraphicAlpha = true;
        std::optional<GradientParameters> Gradient;
    } Outline;
    std::optional<GradientParameters> Gradient;
    void Modify(std::vector<engine::Vertex>& quads) override;

private:
    std::vector<engine::Vertex> _result;
};

}  // namespace pelmora
