// Gathers what a picture consists of into few calls of the graphics card, or hands it to the Rasterizer. All places are
// in the coordinates of the object that is being drawn; whoever walks the scene sets them with SetPlace.
#pragma once
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/assets.h"
#include "engine/geometry.h"

struct SDL_Renderer;

namespace pelmora::engine {

class MeshEffect;
class Rasterizer;
class Textures;
struct Texture;
struct TextLayout;

struct Vertex {
    Vec2 position;
    uint8_t r = 255, g = 255, b = 255, a = 255;
    Vec2 uv;  // in shares of the texture
    void SetColor(Color color);
};

class Painter {
public:
    Painter(SDL_Renderer* renderer, Rasterizer* rasterizer, Textures& textures);  // one of the first two is null
    ~Painter();

    // ── where
    void Begin(const Matrix& toPixels, Rect pixels);  // a picture: where the canvas lies in it
    void SetPlace(const Matrix& toCanvas) { _place = _toPixels * toCanvas; }
    void PushClip(Rect area);  // only what lies inside it and inside all earlier ones is drawn
    void PopClip();
    Rect Visible() const;                   // the box around what can be seen, as places are told now
    Vec2 WholePixels(Vec2 onCanvas) const;  // the nearest place on the canvas that is one
    Color Shade;                            // multiplies everything: canvas groups, states of buttons
    std::span<MeshEffect* const> Effects;   // change every list of quads before it is placed

    // ── what
    void Box(Rect area, Color color);
    void Picture(const Sprite& sprite, Rect area, Color color = {});
    // At its own size, its pivot at the origin of place.
    void Picture(const Sprite& sprite, const Matrix& place, Color color = {});
    void Silhouette(const Sprite& sprite, const Matrix& place, Color color);  // the same shape in one plain colour
    void Sliced(const Sprite& sprite, Rect area, Color color = {});
    void Tiled(const Sprite& sprite, Rect area, Color color = {});
    // Shows a share of the picture: from the left, from the bottom, or clockwise from the top.
    enum class Fill { Horizontal, Vertical, Radial };
    void Filled(const Sprite& sprite, Rect area, Fill fill, float amount, Color color = {});
    // Four to a quad, in order around it; texture -1 is plain white.
    void Quads(int texture, std::span<const Vertex> corners);
    // Lets what overlaps fade as one picture, so that nothing shines through it. The area holds all that is drawn.
    void Together(float alpha, Rect area, const std::function<void()>& draw);
    void Text(const TextLayout& layout, Vec2 topLeft, Color color, float outline = 0, Color outlineColor = {});

    void Flush();

private:
    struct Batch;
    // Each adds one quad; the area is where the given part of the sprite's region shall be.
    void Add(const Sprite& sprite, Rect area, Rect part, Color color);
    void Add(const Sprite& sprite, const Matrix& place, Color color);
    void Send(const Texture* texture, bool wholePixels, bool opaque = false);
    void SetClip();

    SDL_Renderer* _renderer;
    Rasterizer* _rasterizer;
    Textures& _textures;
    std::unique_ptr<Batch> _batch;
    Matrix _toPixels, _place;
    Rect _all;
    std::vector<Rect> _clips;      // in pixels
    std::vector<Vertex> _corners;  // in pixels, of what is being drawn
    bool _together = false;
};

}  // namespace pelmora::engine
