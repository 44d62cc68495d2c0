// What is drawn: pictures and texts on the canvas, sprites and puppets in the world.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets.h"
#include "engine/scene.h"
#include "engine/text.h"

namespace pelmora::engine {

class Painter;
struct Vertex;

// On the canvas; fills the object's rectangle. Drawn in tree order, so the last sibling lies on top.
class Graphic : public Component {
public:
    Color Tint{1, 1, 1, 1};       // the graphic's own colour
    Color State{1, 1, 1, 1};      // what a button's state adds; kept apart so that a tint of 0 can come back
    bool IsRaycastTarget = true;  // takes touches, and hides from them what lies behind
    virtual void Draw(Painter& painter) = 0;
    virtual Vec2 PreferredSize(float width) const { return (void)width, Vec2{}; }  // the height may depend on the width
};

class Image final : public Graphic {
public:
    enum class Kind { Simple, Sliced, Tiled, FillHorizontal, FillVertical, FillRadial };
    SpriteRef Picture;
    bool Plain = true;  // without a picture: a rectangle in the tint, or nothing
    Kind Type = Kind::Simple;
    float FillAmount = 1;
    bool PreserveAspect = false;
    void SetNativeSize();
    void Draw(Painter& painter) override;
    Vec2 PreferredSize(float width) const override;
};

// Tags: <color=#rrggbb>, <color=NAME>, <size=N>, each with its closing tag.
class Text final : public Graphic {
public:
    void SetText(std::string text);
    const std::string& GetText() const { return _text; }
    int Size = 28;
    TextAnchor Alignment = TextAnchor::MiddleLeft;
    bool Wrap = true;
    int MinSize = 0;  // above 0: shrinks down to it when the text does not fit
    float LineSpacing = 1;
    float Outline = 0;
    Color OutlineColor = Color::Hex(0x2b1b3d);
    bool Rich = true;              // false shows tags as they are: for what players type
    std::optional<FontFace> Face;  // the language's own unless told
    void Draw(Painter& painter) override;
    Vec2 PreferredSize(float width) const override;  // width 0: without line breaks
    const TextLayout& Layout() const;                // as it stands in the object's rectangle, after shrinking
    Vec2 Origin() const;               // where the layout's upper left corner is, in the object's coordinates
    int BytesThatFit(Vec2 box) const;  // how much of the text a box can hold

private:
    struct Laid {
        TextStyle style;
        Vec2 box{-1, -1};
        int minSize = 0;
        TextLayout layout;
    };
    TextStyle Style() const;
    std::string _text;
    mutable Laid _drawn, _measured;
};

// On an object of the canvas; holds for everything below it.
class CanvasGroup final : public Component {
public:
    float Alpha = 1;
    bool Interactable = true;
    bool BlocksRaycasts = true;
};

// Cuts off what the object's children draw outside of its rectangle.
class RectMask final : public Component {};

// Changes the corners of whatever its object's graphic draws, four to a quad, before they are placed on the canvas.
class MeshEffect : public Component {
public:
    virtual void Modify(std::vector<Vertex>& quads) = 0;
};

// In the world, where cameras see it. Drawn by sorting layer, then order, then depth from back to front, then in tree
// order.
class Renderer : public Component {
public:
    Color Tint{1, 1, 1, 1};
    std::string SortingLayer = "Default";  // one of kSortingLayers
    int SortingOrder = 0;
    float Unit = 1;  // world units that a unit of the drawing takes, before the object's scale
    virtual void Draw(Painter& painter) = 0;
};
// From back to front.
constexpr std::string_view kSortingLayers[] = {"Background", "Default",    "Item Base", "Spotlight",
                                               "Sprites",    "Front Base", "Popup"};

class SpriteRenderer final : public Renderer {
public:
    SpriteRef Picture;
    void Draw(Painter& painter) override;
};

// Everything below its object is drawn in one place of the order, sorted among itself.
class SortingGroup final : public Renderer {
public:
    void Draw(Painter&) override {}
};

// A floor's tiles: any number of pictures that stay where they are.
class TileMesh final : public Renderer {
public:
    void Resize(int count) { _tiles.resize(count); }
    void Set(int tile, SpriteRef picture, Vec2 center, Vec2 size);
    void Show(int tile, bool show) { _tiles[tile].shown = show; }
    void Clear() { _tiles.clear(); }
    void Draw(Painter& painter) override;

private:
    struct Tile {
        SpriteRef picture;
        Rect area;
        bool shown = true;
    };
    std::vector<Tile> _tiles;
};

// Darkness with a soft hole of light: a circle, or a rectangle with round corners.
class Darkness final : public Renderer {
public:
    Rect Area;  // what is dark, in the object's own coordinates
    Rect Hole;  // what is lit; a circle when Round is half its width
    float Round = 0;
    float Blur = 0;  // width of the soft edge, outside of the hole
    void Draw(Painter& painter) override;
};

// Shows a part of the world: in its viewport, behind everything on the canvas, or only where a CameraImage stands.
class Camera final : public Component {
public:
    Vec2 Size = {720, 1280};       // of the world that it sees, around its object
    Rect Viewport = {0, 0, 1, 1};  // shares of the canvas
    int Layers = -1;               // a bit for each SceneObject::Layer
    int Order = 0;                 // higher ones are drawn later
    bool OnCanvas = true;          // false: only a CameraImage shows it
};

// What a camera sees, as a picture on the canvas, with whatever stands before and behind it there.
class CameraImage final : public Graphic {
public:
    Handle<Camera> Source;
    void Draw(Painter& painter) override;
};

}  // namespace pelmora::engine
