#pragma once
#include "engine/graphic.h"

namespace pelmora::engine {

// Draws the puppets and sprites below its object as a part of the canvas, sorted among themselves as in the world. They
// need no camera: their places are the object's own coordinates, and they move, fade and end with it.
//     <figures name="stage" at="center" size="0 0"/>
//     _sprite = CharacterSprite::Create(CharacterType::HomePlayer, imageId, *_stage);
class FigureCanvas final : public Graphic {
public:
    FigureCanvas() { IsRaycastTarget = false; }
    void Draw(Painter& painter) override;
};

}  // namespace pelmora::engine
