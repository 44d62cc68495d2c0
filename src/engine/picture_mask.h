#pragma once
#include "engine/assets.h"
#include "engine/scene.h"

namespace pelmora::engine {

// Shows the object's children only where a picture, stretched over the object's rectangle, is more than half opaque.
// The software renderer has no stencil, so the shape is kept as rectangles and the children are drawn once for each.
class PictureMask final : public Component {
public:
    void SetPicture(const SpriteRef& picture);  // null: nothing is hidden
    // In shares of the object's rectangle, from its lower left corner.
    const std::vector<engine::Rect>& Parts() const { return _parts; }

private:
    std::vector<engine::Rect> _parts;
};

}  // namespace pelmora::engine
