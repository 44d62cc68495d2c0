#include "dungeon/view/field_items_view.h"

#include "base/enum_members.h"
#include "dungeon/core/field_objects.h"
#include "engine/engine.h"
#include "engine/painter.h"
#include "ui/item_icons.h"

namespace pelmora {

FieldItemsView::FieldItemsView(const std::vector<FieldItemRef>& items, bool isInFront)
    : _items(items), _isInFront(isInFront) {
    SortingLayer = isInFront ? "Front Base" : "Item Base";
    for (size_t type = 0; type <= CountMembers<ItemCategoryType, 1>(); type++)
        _pictures.push_back(LoadItemIconSprite(engine::Engine::Current().Assets(), ItemCategoryType(type)));
}

void FieldItemsView::Draw(engine::Painter& painter) {
    for (const auto& item : _items) {
        const auto& picture = _pictures.at(size_t(item->Item->Type()));
        if (!picture || !item->Visible || item->IsInFront != _isInFront) continue;
        const float share = item->Item->IsType(ItemCategoryType::Shield) ? 1.2f : 0.8f;  // they are drawn small
        const float size = Config::ActualMapChipSize * share;
        const Vec3 middle = item->IsInFront ? item->FlightPosition : Vec3(item->Loc.ToPosition());
        painter.Picture(*picture, engine::Rect{middle.x - size / 2, middle.y - size / 2, size, size});
    }
}

}  // namespace pelmora
