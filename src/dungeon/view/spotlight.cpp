#include "dungeon/view/map_view.h"

namespace pelmora {

MapSpotlight::MapSpotlight(const MapModel&, engine::SceneObject&) {}
void MapSpotlight::ActivatePassageSpotlight(Loc) {
    _state = SpotlightState::Passage;
}
void MapSpotlight::ActivateRoomSpotlight(const Room&) {
    _state = SpotlightState::Room;
}
void MapSpotlight::Blind(Loc) {
    _state = SpotlightState::Blind;
}
void MapSpotlight::Bright() {
    _state = SpotlightState::Bright;
}
void MapSpotlight::UpdatePassageSpotlightPosition(Vec3) {}

}  // namespace pelmora
