#include "dungeon/core/config.h"
#include "dungeon/view/map_view.h"
#include "engine/engine.h"
#include "engine/graphic.h"

namespace pelmora {

namespace {
constexpr float kCell = Config::ActualMapChipSize;
constexpr float kPassageRadius = 1.5f * kCell;  // the cells around the player
constexpr float kBlur = kCell / 3;
}  // namespace

MapSpotlight::MapSpotlight(const MapModel& map, engine::SceneObject& layer)
    : _darkness(&layer.AddComponent<engine::Darkness>()), _lamp(&layer.AddChild("Lamp")) {
    const float width = kCell * float(map.Cols()), height = kCell * float(map.Rows());
    const float beyond = Config::ViewHeight;  // who stands at the border sees what lies behind it
    _darkness->Area = {-beyond, -height - beyond, width + 2 * beyond, height + 2 * beyond};
    _darkness->Blur = kBlur;
    _darkness->SortingLayer = "Spotlight";
    auto& lamp = _lamp->AddComponent<engine::SpriteRenderer>();
    lamp.Picture = layer.Engine().Assets().Sprite("ui/lamplight");
    lamp.Unit = 4;  // drawn small: nothing in it is sharp
    lamp.SortingLayer = "Spotlight";
    lamp.SortingOrder = -1;
    Bright();
}

void MapSpotlight::Change(SpotlightState state, float darkness) {
    _state = state;
    _darkness->Tint = engine::Color::Hex(0x0b0620, darkness);
    _darkness->SetEnabled(darkness > 0);
    _darkness->Hole = {};
    _lamp->SetActive(state == SpotlightState::Passage || state == SpotlightState::Room);
}

void MapSpotlight::ActivatePassageSpotlight() {
    Change(SpotlightState::Passage, Config::SpotlightAlpha);
    _darkness->Round = kPassageRadius;
}
void MapSpotlight::ActivateRoomSpotlight(const Room& room) {
    Change(SpotlightState::Room, Config::SpotlightAlpha);
    const Vec2 middle = Loc{room.Row, room.Col}.ToPosition();  // of its first cell
    // At the far side of the walls there is night again; those in the north stand upright, and fires burn on them.
    constexpr float ring = kCell - kBlur;
    const float width = kCell * float(room.Width) + 2 * ring, height = kCell * float(room.Height + 1) + ring;
    _darkness->Hole = {middle.x - kCell / 2 - ring, middle.y + 1.5f * kCell - height, width, height};
    _darkness->Round = kCell / 4;
}
void MapSpotlight::Blind() {
    Change(SpotlightState::Blind, Config::SpotlightAlpha);
}
void MapSpotlight::Bright() {
    Change(SpotlightState::Bright, 0);
}

void MapSpotlight::UpdatePassageSpotlightPosition(Vec3 position) {
    _lamp->SetLocalPosition(position);
    constexpr float r = kPassageRadius;
    if (_state == SpotlightState::Passage) _darkness->Hole = {position.x - r, position.y - r, 2 * r, 2 * r};
}

}  // namespace pelmora
