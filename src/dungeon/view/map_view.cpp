#include "dungeon/view/map_view.h"

#include "base/enum_members.h"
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

// The burning torches of the floors that have them; others hold still. Animated only when they are drawn.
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

// By cell. The same map looks the same whenever it is built.
Grid<int> ChooseChips(const MapModel& map, DungeonMapChipType type) {
    const uint32_t seed = uint32_t(map.Rows()) * uint32_t(map.Cols()) * uint32_t(map.Rooms().size());
    auto random = XorshiftRandom::FromSeed(seed);
    VariationMapChipResolver variation(type, random);
    Grid<int> chips(map.Rows(), map.Cols());
    for (int row = 0; row < map.Rows(); row++)
        for (int col = 0; col < map.Cols(); col++)
            if (Loc{row, col} != map.StairsLoc()) chips(row, col) = GetMapChipNo(map, {row, col}, variation);
    return chips;
}

// Where one looks between the columns of the ruins: at front walls and beside them.
bool HasBackdrop(const Grid<int>& chips, int row, int col) {
    const auto isAny = [&](int at, std::initializer_list<int> kinds) {
        return std::ranges::find(kinds, chips.Get(row, at, MapChip::Rock)) != kinds.end();
    };
    constexpr int kFront = MapChip::FrontWall, kTorch = MapChip::Torch;
    return isAny(col, {kFront, kTorch, MapChip::RightEnd, MapChip::LeftEnd}) ||
           isAny(col - 1, {kFront, kTorch, MapChip::RightEnd}) || isAny(col + 1, {kFront, kTorch, MapChip::LeftEnd});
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
    : MiniMap(map, layers.GetLayer(Layer::Minimap)),
      _map(map),
      _layer(layers.GetLayer(Layer::Map)),
      _spotlight(map, layers.GetLayer(Layer::Spotlight)) {
    Setup(_layer);
}

void MapView::Setup(engine::SceneObject& layer) {
    const auto pictures = SafeGetMapChipSet(layer.Engine().Assets(), _map.MapChipId);
    if (pictures.empty()) return;  // no pictures were packed, as in some tests
    const auto type = DungeonMapChipType(_map.MapChipId);
    const auto chips = ChooseChips(_map, type);
    const int rows = chips.Rows(), cols = chips.Cols();
    const auto addMesh = [&](int order, int count) -> engine::TileMesh& {
        auto& mesh = layer.AddComponent<engine::TileMesh>();
        mesh.SortingOrder = order;
        mesh.Resize(count);
        return mesh;
    };

    // The screen reaches beyond the map, and there is more rock. Inside the map it lies only where it can shine
    // through.
    const Vec2 size = kCellSize * Vec2{float(cols), float(rows)}, beyond{Config::ViewWidth, Config::ViewHeight};
    const engine::Rect area{-kCellSize.x / 2, kCellSize.y / 2 - size.y, size.x, size.y};
    std::vector<engine::Rect> rocks{{area.x - beyond.x, area.Top(), size.x + 2 * beyond.x, beyond.y},
                                    {area.x - beyond.x, area.y - beyond.y, size.x + 2 * beyond.x, beyond.y},
                                    {area.x - beyond.x, area.y, beyond.x, size.y},
                                    {area.Right(), area.y, beyond.x, size.y}};
    const bool isRuin = type == DungeonMapChipType::Remains;
    auto& backdrop = addMesh(-1, isRuin ? rows * cols : 0);
    auto& tiles = addMesh(0, rows * cols);
    auto& raisedFires = addMesh(1, isRuin ? rows * cols : 0);
    const bool burns = type == DungeonMapChipType::Normal || type == DungeonMapChipType::Temple;
    auto& flames = layer.AddComponent<Flames>(pictures);
    flames.SortingOrder = 1;
    for (int row = 0; row < rows; row++)
        for (int col = 0; col < cols; col++) {
            const int tile = row * cols + col;
            const Vec2 middle = Loc{row, col}.ToPosition();
            tiles.Set(tile, pictures[std::size_t(chips(row, col))], middle, kCellSize);
            if (burns && chips(row, col) == MapChip::Torch) flames.Add({row, col});
            if (!pictures[std::size_t(chips(row, col))]->opaque || Loc{row, col} == _map.StairsLoc())
                rocks.push_back({middle.x - kCellSize.x / 2, middle.y - kCellSize.y / 2, kCellSize.x, kCellSize.y});
            if (isRuin && HasBackdrop(chips, row, col))
                backdrop.Set(tile, pictures[MapChip::Backdrop], middle, kCellSize);
            if (isRuin && chips(row, col) == MapChip::Torch)  // its fire burns on a column, in the cell above
                raisedFires.Set(tile, pictures[MapChip::RaisedFire], Loc{row - 1, col}.ToPosition(), kCellSize);
        }
    auto& rock = addMesh(-2, int(rocks.size()));
    for (std::size_t i = 0; i < rocks.size(); i++)
        rock.Set(int(i), pictures[MapChip::Rock], rocks[i].Center(), rocks[i].Size());

    const Loc stairs = _map.StairsLoc();
    if (_map.FloorType == FloorType::Bottom) _exit = std::make_unique<StairsSprite>(stairs.ToPosition(), layer);
    const auto open = pictures[std::size_t(GetStairsChipNo(_map.FloorType))], closed = pictures[MapChip::Floor];
    _subscription = _map.StairsVisible.Subscribe([=, this, &tiles](StairsVisibleState state) {
        const bool isOpen = state != StairsVisibleState::IsHidden;
        tiles.Set(stairs.Row * cols + stairs.Col, isOpen ? open : closed, stairs.ToPosition(), kCellSize);
        if (_exit) _exit->SetVisible(state == StairsVisibleState::IsShowing);
    });
}

void MapView::ShowLanding(Loc loc) {
    const auto pictures = SafeGetMapChipSet(_layer.Engine().Assets(), _map.MapChipId);
    if (pictures.empty()) return;
    auto& tile = _layer.AddComponent<engine::TileMesh>();
    tile.SortingOrder = 1;
    tile.Resize(1);
    tile.Set(0, pictures[MapChip::Landing], loc.ToPosition(), kCellSize);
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
    static_assert(std::size(kNames) == CountMembers<Layer>());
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
