#include "dungeon/view/field_items_view.h"

#include "dungeon/core/field_objects.h"
#include "engine/engine.h"
#include "engine/painter.h"

namespace pelmora {

FieldItemsView::FieldItemsView(const std::vector<FieldItemRef>& items, bool isInFront)
    : _items(items),
      _isInFront(isInFront),
      _pictures(engine::Engine::Current().Assets().Sprites("Images/Floor/itemset_00")) {
    SortingLayer = isInFront ? "Front Base" : "Item Base";
}

void FieldItemsView::Draw(engine::Painter& painter) {
    constexpr float kSize = Config::ActualMapChipSize * 0.8f;
    for (const auto& item : _items) {
        const auto picture = std::size_t(item->Item->Type()) - 1;
        if (!item->Visible || item->IsInFront != _isInFront || picture >= _pictures.size()) continue;
        const Vec3 middle = item->IsInFront ? item->FlightPosition : Vec3(item->Loc.ToPosition());
        painter.Picture(*_pictures[picture], engine::Rect{middle.x - kSize / 2, middle.y - kSize / 2, kSize, kSize});
    }
}

}  // namespace pelmora
