// How a floor looks: its tiles, the darkness on it and its map in the corner. Made for each floor, gone with it.
#pragma once
#include <array>
#include <memory>

#include "dungeon/fwd.h"
#include "dungeon/mapgen/map_model.h"
#include "dungeon/view/kinetra_object.h"

namespace pelmora {

class MiniMapGraphic;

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
    void ActivatePassageSpotlight();
    void ActivateRoomSpotlight(const Room& room);
    void Blind();
    void Bright();
    void UpdatePassageSpotlightPosition(Vec3 position);

private:
    void Change(SpotlightState state, float darkness);
    SpotlightState _state = SpotlightState::None;
    engine::Darkness* _darkness;
    engine::SceneObject* _lamp;  // the glow of the player's wick on the floor
};

// What the player has seen of the floor, and who is there.
class MiniMapView {
public:
    static constexpr float MinimapCellSize = 6;
    MiniMapView(MapModel& map, engine::SceneObject& layer);
    void UpdateIconAll(const MainSystem& sys);
    void UpdateEnemyIcon(const MainSystem& sys);
    void UpdateItemIcon(const MainSystem& sys);
    void UpdateTrapIcon(const MainSystem& sys);

private:
    void UpdateStairsIcon();
    const MapModel& _map;
    MiniMapGraphic* _graphic;
    Scope _subscriptions;
};

class MapView {
public:
    MapView(MapModel& map, const LayerManager& layers);
    MiniMapView MiniMap;
    void UpdateSpotlight(Loc loc, bool isBlindness, bool isBright = false);
    void ShowLanding(Loc loc);  // where somebody has come from
    void UpdatePassageSpotlightPosition(Vec3 position) { _spotlight.UpdatePassageSpotlightPosition(position); }

private:
    void Setup(engine::SceneObject& layer);
    const MapModel& _map;
    engine::SceneObject& _layer;
    MapSpotlight _spotlight;
    std::unique_ptr<KinetraObject> _exit;  // on the last floor the way home hangs above the stairs
    Subscription _subscription;
};

// While the player chooses where to look: an arrow, and marks on the cells that a shot would cross.
class DirectionGuideView {
public:
    explicit DirectionGuideView(engine::SceneObject& parent) : _parent(parent) {}
    void Show(Vec3 characterPosition, Dir dir, Loc loc, const Floor& floor);
    void Hide();

private:
    engine::SceneObject& _parent;
    std::unique_ptr<KinetraObject> _arrow;
    std::array<std::unique_ptr<KinetraObject>, 8> _marks;
};

}  // namespace pelmora
