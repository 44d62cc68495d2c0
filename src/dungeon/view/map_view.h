// How a floor looks: its tiles, the darkness on it and its map in the corner. Made for each floor, gone with it.
#pragma once
#include <array>
#include <memory>

#include "dungeon/fwd.h"
#include "dungeon/mapgen/map_model.h"
#include "dungeon/view/kinetra_object.h"

namespace pelmora {

enum class Layer : uint8_t { Map, Minimap, Spotlight, Item };

// The scene objects under which a floor's views put their things.
class LayerManager {
public:
    void CreateAllLayer(engine::SceneObject& stage, engine::SceneObject& minimapFrame);
    void RemoveAllLayer();  // with everything below them
    engine::SceneObject& GetLayer(Layer layer) const { return *_layers[std::size_t(layer)]; }

private:
    std::array<engine::Handle<engine::SceneObject>, 4> _layers;
};

enum class SpotlightState : int32_t { None = 0, Passage = 1, Room = 2, Blind = 3, Bright = 4 };

// A whole room is lit, or a circle around the player.
class MapSpotlight {
public:
    MapSpotlight(const MapModel& map, engine::SceneObject& layer);
    void ActivatePassageSpotlight(Loc loc);
    void ActivateRoomSpotlight(const Room& room);
    void Blind(Loc loc);
    void Bright();
    void UpdatePassageSpotlightPosition(Vec3 position);

private:
    SpotlightState _state = SpotlightState::None;
};

class MiniMapView {
public:
    static constexpr float MinimapCellSize = 6;
    MiniMapView(const MapModel& map, engine::SceneObject& layer);
    void UpdateIconAll(const MainSystem& sys);
    void UpdateEnemyIcon(const MainSystem& sys);
    void UpdateItemIcon(const MainSystem& sys);
    void UpdateTrapIcon(const MainSystem& sys);
    void Show(bool show);
};

class MapView {
public:
    MapView(MapModel& map, const LayerManager& layers);
    MiniMapView MiniMap;
    void UpdateSpotlight(Loc loc, bool isBlindness);
    void UpdatePassageSpotlightPosition(Vec3 position) { _spotlight.UpdatePassageSpotlightPosition(position); }

private:
    MapModel& _map;
    MapSpotlight _spotlight;
};

}  // namespace pelmora
