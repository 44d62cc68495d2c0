#pragma once
#include "dungeon/fwd.h"
#include "engine/graphic.h"

namespace pelmora {

// The items that lie on a floor, or those that fly above it: a picture for each kind.
class FieldItemsView final : public engine::Renderer {
public:
    FieldItemsView(const std::vector<FieldItemRef>& items, bool isInFront);
    void Draw(engine::Painter& painter) override;

private:
    const std::vector<FieldItemRef>& _items;
    const bool _isInFront;
    std::vector<engine::SpriteRef> _pictures;  // by category
};

}  // namespace pelmora
