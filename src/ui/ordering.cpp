#include "ui/ordering.h"

#include <algorithm>

namespace pelmora {

void OrdererBehaviour::Reset() {
    _items.clear();
    for (auto* orderable : Object().GetComponentsInChildren<IOrderableObject>())
        _items.push_back({dynamic_cast<engine::Component*>(orderable)->Object(), orderable});
}

void OrdererBehaviour::LateStep() {
    std::erase_if(_items, [](const Entry& item) { return !item.object; });
    std::stable_sort(_items.begin(), _items.end(),
                     [](const Entry& a, const Entry& b) { return a.orderable->Order() < b.orderable->Order(); });
    for (int i = 0; i < int(_items.size()); i++)
        if (_items[size_t(i)].object->SiblingIndex() != i) _items[size_t(i)].object->SetSiblingIndex(i);
}

void RelayOrderableObjectBehaviour::StartInternal() {
    if (auto* parent = Object().Parent())
        if (const auto* source = parent->GetComponentInParent<IOrderableObject>()) {
            _source = source;
            _sourceObject = dynamic_cast<const engine::Component*>(source)->Object();
        }
    MoveLayerChildBehaviour::StartInternal();
}

}  // namespace pelmora
