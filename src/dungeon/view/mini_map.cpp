#include <cmath>
#include <numbers>

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/map_chips.h"
#include "dungeon/view/map_view.h"
#include "engine/engine.h"
#include "engine/painter.h"
#include "masterdata/status_type.h"

namespace pelmora {

namespace {

constexpr float kCell = MiniMapView::MinimapCellSize;
Vec2 ToMinimapPosition(Loc loc) {
    return {float(loc.Col) * kCell, -float(loc.Row) * kCell};
}

}  // namespace

// The whole map is one picture on the canvas; its first cell lies at the object's origin.
class MiniMapGraphic final : public engine::Graphic {
public:
    struct Icon {
        Vec2 position;
        float scale = 1;
        bool isBlink = false;
    };
    enum Kind { Stairs, Trap, Item, Enemy, Player, KindCount };  // the last one on top

    explicit MiniMapGraphic(const MapModel& map) : _cells(map.Rows(), map.Cols()) { IsRaycastTarget = false; }
    void SetPictures(engine::Assets& assets, const MapModel& map);
    void Reveal(Loc loc, bool show = true) {
        if (_cells.Contains(loc.Row, loc.Col)) _cells(loc.Row, loc.Col).isShown = show;
    }
    void Forget() {
        for (Cell& cell : _cells) cell.isShown = false;
    }
    std::vector<Icon>& Icons(Kind kind) { return _icons[kind]; }
    void Draw(engine::Painter& painter) override;

private:
    enum class Plate { None, Floor, Water };
    struct Cell {
        Plate plate = Plate::None;
        engine::SpriteRef edges;  // towards the walls beside it, if any
        float rot = 0;
        bool isShown = false;
        Plate ShownPlate() const { return isShown ? plate : Plate::None; }
    };
    void DrawGround(engine::Painter& painter) const;
    void DrawPlates(engine::Painter& painter) const;
    Grid<Cell> _cells;
    std::array<std::vector<Icon>, KindCount> _icons;
    std::array<engine::SpriteRef, KindCount> _pictures;
    engine::SpriteRef _ground;
};

void MiniMapGraphic::SetPictures(engine::Assets& assets, const MapModel& map) {
    std::array<engine::SpriteRef, 11> floors, waters;
    for (int i = 1; i < 11; i++) {  // chip 0 has no edges
        if (i < 4) floors[std::size_t(i)] = assets.Sprite(BundlePath::GetMiniMapFloor(i));
        waters[std::size_t(i)] = assets.Sprite(BundlePath::GetMiniMapWater(i));
    }
    for (int row = 0; row < map.Rows(); row++)
        for (int col = 0; col < map.Cols(); col++) {
            const char c = map.GetCell({row, col});
            if (c == '#') continue;
            const auto [no, rot] = MapChipUtils::GetMiniMapFloorChipNo(CollectNeighbors(map, {row, col}, '#'), c);
            _cells(row, col).plate = c == '~' ? Plate::Water : Plate::Floor;
            _cells(row, col).edges = (c == '~' ? waters : floors)[std::size_t(no)];
            _cells(row, col).rot = rot;
        }
    constexpr const char* kNames[] = {"stairs", "trap", "item", "enemy", "player"};
    for (std::size_t i = 0; i < KindCount; i++) _pictures[i] = assets.Sprite(BundlePath::GetMiniMapIcon(kNames[i]));
    _ground = assets.Sprite("ui/map-ground");
}

// Around what is known, so that it dims no more of the floor than it has to.
void MiniMapGraphic::DrawGround(engine::Painter& painter) const {
    constexpr float kMargin = 2.5f * kCell;
    int top = _cells.Rows(), left = _cells.Cols(), bottom = -1, right = -1;
    for (int row = 0; row < _cells.Rows(); row++)
        for (int col = 0; col < _cells.Cols(); col++)
            if (_cells(row, col).ShownPlate() != Plate::None) {
                top = std::min(top, row), bottom = row;
                left = std::min(left, col), right = std::max(right, col);
            }
    if (bottom < 0) return;
    const Vec2 from = ToMinimapPosition({bottom, left}), to = ToMinimapPosition({top, right});
    painter.Sliced(
        *_ground, {from.x - kMargin, from.y - kMargin, to.x - from.x + 2 * kMargin, to.y - from.y + 2 * kMargin}, Tint);
}

// Half transparent, so that enemies under the map stay visible. The boxes never overlap, so no seams show.
void MiniMapGraphic::DrawPlates(engine::Painter& painter) const {
    constexpr auto kFloor = engine::Color::Hex(0x2b2258, 0.5f), kWater = engine::Color::Hex(0x146a7c, 0.5f);
    for (int row = 0; row < _cells.Rows(); row++)
        for (int col = 0, end = 0; col < _cells.Cols(); col = end) {
            const Plate plate = _cells(row, col).ShownPlate();
            while (end < _cells.Cols() && _cells(row, end).ShownPlate() == plate) end++;
            if (plate == Plate::None) continue;
            const Vec2 first = ToMinimapPosition({row, col});
            painter.Box({first.x - kCell / 2, first.y - kCell / 2, kCell * float(end - col), kCell},
                        Tint * (plate == Plate::Water ? kWater : kFloor));
        }
}

void MiniMapGraphic::Draw(engine::Painter& painter) {
    DrawGround(painter);
    DrawPlates(painter);
    const auto draw = [&](const engine::SpriteRef& picture, Vec2 at, float rot, float scale) {
        if (!picture) return;
        const float angle = rot * std::numbers::pi_v<float> / 180, c = std::cos(angle) * scale,
                    s = std::sin(angle) * scale;
        painter.Picture(*picture, {c, s, -s, c, at.x, at.y}, Tint);
    };
    for (int row = 0; row < _cells.Rows(); row++)
        for (int col = 0; col < _cells.Cols(); col++)
            if (const Cell& cell = _cells(row, col); cell.isShown)
                draw(cell.edges, ToMinimapPosition({row, col}), cell.rot, 1);
    const bool isBlinkOff = Engine().Frame() / (kTicksPerSecond / 2) % 2;
    for (std::size_t kind = 0; kind < KindCount; kind++)
        for (const Icon& icon : _icons[kind])
            if (!icon.isBlink || !isBlinkOff) draw(_pictures[kind], icon.position, 0, icon.scale);
}

MiniMapView::MiniMapView(MapModel& map, engine::SceneObject& layer)
    : _map(map), _graphic(&layer.AddComponent<MiniMapGraphic>(map)) {
    _graphic->SetPictures(layer.Engine().Assets(), map);
    for (int row = 0; row < map.Rows(); row++)
        for (int col = 0; col < map.Cols(); col++) _graphic->Reveal({row, col}, map.IsVisited({row, col}));
    _graphic->Icons(MiniMapGraphic::Player).push_back({.isBlink = true});

    auto& record = *map.MappingModel;
    _subscriptions += record.Visited.Subscribe([this](Loc loc) { _graphic->Reveal(loc); });
    _subscriptions += record.RoomVisited.Subscribe([this](int32_t id) {
        for (const Loc loc : _map.Rooms()[std::size_t(id)].Range()) _graphic->Reveal(loc);
        UpdateStairsIcon();
    });
    _subscriptions += record.Cleared.Subscribe([this] {
        _graphic->Forget();
        UpdateStairsIcon();
    });
    _subscriptions += map.StairsVisible.Subscribe([this](StairsVisibleState) { UpdateStairsIcon(); });
}

void MiniMapView::UpdateStairsIcon() {
    auto& icons = _graphic->Icons(MiniMapGraphic::Stairs);
    icons.clear();
    const Loc stairs = _map.StairsLoc();
    if (_map.StairsVisible != StairsVisibleState::IsHidden && _map.IsVisited(stairs))
        icons.push_back({ToMinimapPosition(stairs)});
}

void MiniMapView::UpdateIconAll(const MainSystem& sys) {
    _graphic->Icons(MiniMapGraphic::Player)[0].position = ToMinimapPosition(sys.Player().Loc());
    UpdateEnemyIcon(sys);
    UpdateItemIcon(sys);
}
void MiniMapView::UpdateEnemyIcon(const MainSystem& sys) {
    auto& icons = _graphic->Icons(MiniMapGraphic::Enemy);
    icons.clear();
    const auto& player = sys.Player();
    if (player.IsBlindness()) return;
    const bool seesGhosts = player.IsStatusAny(StatusType::Eyewash, StatusType::RevealEnemy);
    for (const auto* enemy : sys.GetEnemies()) {
        const bool isThief = enemy->StolenItem != nullptr;
        if ((enemy->IsGhostFamily() && !seesGhosts) || !(enemy->Visible() || isThief)) continue;
        const Vec2 place = ToMinimapPosition(enemy->Loc());
        if (enemy->IsQuad())
            icons.push_back({place + Vec2{kCell / 2, -kCell / 2}, 1.8f, isThief});
        else
            icons.push_back({place, 1, isThief});
    }
}
void MiniMapView::UpdateItemIcon(const MainSystem& sys) {
    auto& icons = _graphic->Icons(MiniMapGraphic::Item);
    icons.clear();
    for (const auto& item : sys.FieldItems)
        if (item->Visible) icons.push_back({ToMinimapPosition(item->Loc)});
}
void MiniMapView::UpdateTrapIcon(const MainSystem& sys) {
    auto& icons = _graphic->Icons(MiniMapGraphic::Trap);
    icons.clear();
    for (const auto& trap : sys.FieldTraps)
        if (trap->Sprite.Visible()) icons.push_back({ToMinimapPosition(trap->Loc)});
}

}  // namespace pelmora
