#include "dungeon/view/map_view.h"

namespace pelmora {

MiniMapView::MiniMapView(const MapModel&, engine::SceneObject&) {}
void MiniMapView::UpdateIconAll(const MainSystem&) {}
void MiniMapView::UpdateEnemyIcon(const MainSystem&) {}
void MiniMapView::UpdateItemIcon(const MainSystem&) {}
void MiniMapView::UpdateTrapIcon(const MainSystem&) {}
void MiniMapView::Show(bool) {}

}  // namespace pelmora
