// What is drawn: pictures and texts on the canvas, sprites and puppets in the world.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene.h"

namespace pelmora::engine {

class Painter;

// A picture inside a texture. Shared and never changed; found by its asset name.
struct Sprite {
    std::string name;
    int texture = 0;            // the atlas page
    Rect region;                // in its pixels, from the top left
    Vec2 size;                  // in canvas units
    Vec2 pivot{.5f, .5f};
    float left = 0, top = 0, right = 0, bottom = 0;  // borders of a nine-slice, in canvas units
};
using SpriteRef = std::shared_ptr<const Sprite>;

// On the canvas; fills the object's rectangle. Drawn in tree order, so the last sibling lies on top.
class Graphic : public Component {
public:
    Color Tint{1, 1, 1, 1};        // the graphic's own colour
    Color State{1, 1, 1, 1};       // what a button's state adds; kept apart so that a tint of 0 can come back
    bool IsRaycastTarget = true;   // takes touches, and hides from them what lies behind
    virtual void Draw(Painter& painter) = 0;
    virtual Vec2 PreferredSize(float width) const { return (void)width, Vec2{}; }  // the height may depend on the width
};

class Image final : public Graphic {
public:
    enum class Kind { Simple, Sliced, Tiled, FillHorizontal, FillVertical, FillRadial };
    SpriteRef Picture;  // none: a plain rectangle in the tint
    Kind Type = Kind::Simple;
    float FillAmount = 1;
    bool PreserveAspect = false;
    void SetNativeSize();
    void Draw(Painter& painter) override;
    Vec2 PreferredSize(float width) const override;
};

enum class TextAnchor { UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight };

// Tags: <color=#rrggbb>, <color=NAME>, <size=N>, each with its closing tag.
class Text final : public Graphic {
public:
    void SetText(std::string text);
    const std::string& GetText() const { return _text; }
    int Size = 28;
    TextAnchor Alignment = TextAnchor::MiddleLeft;
    bool Wrap = true;
    int MinSize = 0;         // above 0: shrinks down to it when the text does not fit
    float LineSpacing = 1;
    float Outline = 0;
    Color OutlineColor = Color::Hex(0x2b1b3d);
    void Draw(Painter& painter) override;
    Vec2 PreferredSize(float width) const override;

private:
    std::string _text;
};

// In the world. Drawn by sorting layer, then order, then depth from back to front, then in the order of creation.
class SpriteRenderer final : public Component {
public:
    SpriteRef Picture;
    Color Tint{1, 1, 1, 1};
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
    bool FlipX = false, FlipY = false;
};

}  // namespace pelmora::engine
