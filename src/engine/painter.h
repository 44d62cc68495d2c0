// Gathers what a picture consists of into few calls of the graphics card. All places are in the coordinates of the
// object that is being drawn; whoever walks the scene sets them with SetPlace.
#pragma once
#include <memory>
#include <span>
#include <vector>

#include "engine/assets.h"
#include "engine/geometry.h"

struct SDL_Renderer;

namespace pelmora::engine {

class Fonts;
class MeshEffect;
class Textures;
struct TextLayout;

struct Vertex {
    Vec2 position;
    uint8_t r = 255, g = 255, b = 255, a = 255;
    Vec2 uv;  // in shares of the texture
    void SetColor(Color color);
};

class Painter {
public:
    Painter(SDL_Renderer* renderer, Textures& textures);
    ~Painter();

    // ── where
    void SetPlace(const Matrix& toCanvas) { _place = toCanvas; }
    const Matrix& Place() const { return _place; }
    void PushClip(Rect area);  // only what lies inside it and inside all earlier ones is drawn
    void PopClip();
    float Alpha = 1;  // of the canvas groups around
    std::vector<MeshEffect*> Effects;

    // ── what
    void Box(Rect area, Color color);
    void Picture(const Sprite& sprite, Rect area, Color color = {});
    void Picture(const Sprite& sprite, const Matrix& place, Color color = {});  // at its own size, its pivot at the origin of place
    void Silhouette(const Sprite& sprite, const Matrix& place, Color color);    // the same shape in one plain colour
    void Sliced(const Sprite& sprite, Rect area, Color color = {});
    void Tiled(const Sprite& sprite, Rect area, Color color = {});
    // Shows a share of the picture: from the left, from the bottom, or clockwise from the top.
    enum class Fill { Horizontal, Vertical, Radial };
    void Filled(const Sprite& sprite, Rect area, Fill fill, float amount, Color color = {});
    // Four corners to a quad, in order around it. Texture -1 is plain white.
    void Quads(int texture, std::span<const Vertex> corners);
    void Text(const TextLayout& layout, Vec2 topLeft, Color color, float outline = 0, Color outlineColor = {});

    void Flush();

private:
    struct State;
    std::unique_ptr<State> _state;
    Matrix _place;
};

}  // namespace pelmora::engine
