#include "dungeon/view/map_view.h"

#include "dungeon/core/config.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/field_sprites.h"
#include "dungeon/view/map_chips.h"
#include "engine/engine.h"
#include "engine/graphic.h"
#include "engine/painter.h"

namespace pelmora {

namespace {

using Chips = std::vector<engine::SpriteRef>;
constexpr engine::Vec2 kCellSize{Config::ActualMapChipSize, Config::ActualMapChipSize};

// Torches burn only while somebody looks.
class Flames final : public engine::Renderer {
public:
    explicit Flames(const Chips& chips)
        : _pictures(chips.begin() + MapChip::FirstFlame, chips.begin() + MapChip::FirstFlame + MapChip::Flames) {}
    void Add(Loc loc) { _torches.push_back(loc); }
    void Draw(engine::Painter& painter) override {
        constexpr int kTicksAPicture = 8;
        const auto now = std::size_t(Engine().Frame() / kTicksAPicture);
        const auto seen = painter.Visible();
        for (std::size_t i = 0; i < _torches.size(); i++) {
            const engine::Vec2 middle = _torches[i].ToPosition();
            const engine::Rect area{middle.x - kCellSize.x / 2, middle.y - kCellSize.y / 2, kCellSize.x, kCellSize.y};
            if (area.Intersect(seen).w > 0 && area.Intersect(seen).h > 0)
                painter.Picture(*_pictures[(now + i * 3) % _pictures.size()], area, Tint);
        }
    }

private:
    Chips _pictures;
    std::vector<Loc> _torches;
};

int GetMapChipNo(const MapModel& map, Loc loc, VariationMapChipResolver& variation) {
    const char c = map.GetCell(loc);
    if (c == '~') return MapChipUtils::GetWaterMapChipNo(CollectNeighbors(map, loc, '~'));
    if (c == '#') return MapChipUtils::GetWallMapChipNo(CollectNeighbors(map, loc, '#'), variation);
    return variation.GetFloorMapChipId();
}

Chips SafeGetMapChipSet(engine::Assets& assets, int32_t id) {
    auto chips = assets.Sprites(BundlePath::GetMapChipSet(id));
    return chips.empty() ? assets.Sprites(BundlePath::GetMapChipSet(0)) : chips;
}

int GetStairsChipNo(FloorType type) {
    switch (type) {
        case FloorType::Bottom:
            return MapChip::StairsOfBottomFloor;
        case FloorType::BeforeBoss:
            return MapChip::StairsBeforeBoss;
        default:
            return MapChip::Stairs;
    }
}

}  // namespace

MapView::MapView(MapModel& map, const LayerManager& layers)
    : MiniMap(map, layers.GetLayer(Layer::Minimap)), _map(map), _spotlight(map, layers.GetLayer(Layer::Spotlight)) {
    Setup(layers.GetLayer(Layer::Map));
}

void MapView::Setup(engine::SceneObject& layer) {
    const auto chips = SafeGetMapChipSet(layer.Engine().Assets(), _map.MapChipId);
    if (chips.empty()) return;  // nobody has packed any pictures, so nobody looks
    const int rows = _map.Rows(), cols = _map.Cols();
    const Loc stairs = _map.StairsLoc();
    const auto each = [&](auto visit) {
        for (int row = 0; row < rows; row++)
            for (int col = 0; col < cols; col++)
                if (Loc{row, col} != stairs) visit(row, col);
    };

    // The same map looks the same whenever it is built.
    auto random = XorshiftRandom::FromSeed(uint32_t(rows) * uint32_t(cols) * uint32_t(_map.Rooms().size()));
    const auto type = DungeonMapChipType(_map.MapChipId);
    VariationMapChipResolver variation(type, random);
    Grid<int> numbers(rows, cols);
    each([&](int row, int col) { numbers(row, col) = GetMapChipNo(_map, {row, col}, variation); });

    auto& tiles = layer.AddComponent<engine::TileMesh>();
    auto& flames = layer.AddComponent<Flames>(chips);
    tiles.Resize(rows * cols);
    const auto set = [&](engine::TileMesh& mesh, int row, int col, int number) {
        mesh.Set(row * cols + col, chips[std::size_t(number)], Loc{row, col}.ToPosition(), kCellSize);
    };
    flames.SortingOrder = 1;
    if (type == DungeonMapChipType::Remains) {
        auto& backdrop = layer.AddComponent<engine::TileMesh>();
        backdrop.SortingOrder = -1;
        backdrop.Resize(rows * cols);
        each([&](int row, int col) {
            const int chip = numbers(row, col);
            const bool isFront = chip == MapChip::FrontWall || chip == MapChip::Torch;
            if (!isFront && chip != MapChip::LeftEnd && chip != MapChip::RightEnd) return;
            set(backdrop, row, col, MapChip::Backdrop);
            if (chip != MapChip::RightEnd && col > 0) set(backdrop, row, col - 1, MapChip::Backdrop);
            if (chip != MapChip::LeftEnd && col + 1 < cols) set(backdrop, row, col + 1, MapChip::Backdrop);
            // The bowl of the fire is in the cell above, unless that has an edge of its own.
            if (chip != MapChip::Torch || row == 0) return;
            int& above = numbers(row - 1, col);
            if (above == MapChip::Rock || above == MapChip::CrackedRock) above = MapChip::BrokenRock;
        });
    }
    each([&](int row, int col) {
        set(tiles, row, col, numbers(row, col));
        if (numbers(row, col) == MapChip::Torch) flames.Add({row, col});
    });

    if (_map.FloorType == FloorType::Bottom) _exit = std::make_unique<StairsSprite>(stairs.ToPosition(), layer);
    const auto open = chips[std::size_t(GetStairsChipNo(_map.FloorType))], closed = chips[MapChip::Floor];
    _subscription = _map.StairsVisible.Subscribe([=, this, &tiles](StairsVisibleState state) {
        tiles.Set(stairs.Row * cols + stairs.Col, state == StairsVisibleState::IsHidden ? closed : open,
                  stairs.ToPosition(), kCellSize);
        if (_exit) _exit->SetVisible(state == StairsVisibleState::IsShowing);
    });
}

void MapView::UpdateSpotlight(Loc loc, bool isBlindness, bool isBright) {
    if (isBlindness)
        _spotlight.Blind();
    else if (isBright)
        _spotlight.Bright();
    else if (const auto* room = _map.FindRoom(loc))
        _spotlight.ActivateRoomSpotlight(*room);
    else
        _spotlight.ActivatePassageSpotlight();
    UpdatePassageSpotlightPosition(loc.ToPosition());
}

void LayerManager::CreateAllLayer(engine::SceneObject& stage, engine::SceneObject& minimapFrame) {
    constexpr const char* kNames[] = {"Map Layer", "Minimap Layer", "Spotlight Layer", "Item Layer"};
    for (std::size_t i = 0; i < _layers.size(); i++) {
        auto& parent = Layer(i) == Layer::Minimap ? minimapFrame : stage;
        _layers[i] = parent.AddChild(kNames[i]);
        if (parent.Rect()) _layers[i]->AddComponent<engine::RectTransform>();  // the frame places it on the canvas
    }
}
void LayerManager::RemoveAllLayer() {
    for (const auto& layer : _layers)
        if (layer) layer->Destroy();
}

}  // namespace pelmora
