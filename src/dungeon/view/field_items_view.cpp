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
    for (const auto& item : _items) {
        const auto picture = std::size_t(item->Item->Type()) - 1;
        if (!item->Visible || item->IsInFront != _isInFront || picture >= _pictures.size()) continue;
        const float share = item->Item->IsType(ItemCategoryType::Shield) ? 1.2f : 0.8f;  // they are drawn small
        const float size = Config::ActualMapChipSize * share;
        const Vec3 middle = item->IsInFront ? item->FlightPosition : Vec3(item->Loc.ToPosition());
        painter.Picture(*_pictures[picture], engine::Rect{middle.x - size / 2, middle.y - size / 2, size, size});
    }
}

}  // namespace pelmora
