#include "dungeon/view/map_view.h"

namespace pelmora {

MapView::MapView(MapModel& map, const LayerManager& layers)
    : MiniMap(map, layers.GetLayer(Layer::Minimap)), _map(map), _spotlight(map, layers.GetLayer(Layer::Spotlight)) {}

void MapView::UpdateSpotlight(Loc loc, bool isBlindness) {
    if (isBlindness) return _spotlight.Blind(loc);
    if (const auto* room = _map.FindRoom(loc)) return _spotlight.ActivateRoomSpotlight(*room);
    _spotlight.ActivatePassageSpotlight(loc);
}

void LayerManager::CreateAllLayer(engine::SceneObject& stage, engine::SceneObject& minimapFrame) {
    constexpr const char* kNames[] = {"Map Layer", "Minimap Layer", "Spotlight Layer", "Item Layer"};
    for (std::size_t i = 0; i < _layers.size(); i++)
        _layers[i] = (Layer(i) == Layer::Minimap ? minimapFrame : stage).AddChild(kNames[i]);
}
void LayerManager::RemoveAllLayer() {
    for (const auto& layer : _layers)
        if (layer) layer->Destroy();
}

}  // namespace pelmora
