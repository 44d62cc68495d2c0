#pragma once
#include "base/path_finder.h"
#include "dungeon/fwd.h"
#include "dungeon/mapgen/map_model.h"

namespace pelmora {

// The map with the rules of stepping, striking and seeing. Everybody who moves asks here.
class Floor final : public MapModel {
public:
    using MapModel::MapModel;

    // One step. A wall at either corner stops a diagonal one; water does not.
    bool CanAdvance(Loc from, Loc to, bool canMoveWater) const;
    bool CanAdvance(Loc from, Dir dir, bool canMoveWater) const {
        return CanAdvance(from, from.Forward(dir), canMoveWater);
    }
    bool CanAdvanceQuad(Loc from, Dir front, bool canMoveWater) const;  // never out of its room
    bool CanDirectAttack(Loc from, Dir front) const { return CanAdvance(from, front, true); }
    bool InSight(Loc src, Dir srcDir, Loc dst, int32_t rangeOnPassage) const;
    bool IsSameRoomInRange(Loc player, Loc enemy, bool isQuad, int32_t range) const;

    bool IsStairsRoom(const Room& room) const { return room.IsInside(StairsLoc()); }
    Room* GetEnemyHouseRoom();
    bool IsEnteredEnemyHouse();
    std::vector<Loc> CollectRoomCellLocs() const;

    void ShowStairs() { StairsVisible = StairsVisibleState::IsShowing; }
    void HideStairs() { StairsVisible = StairsVisibleState::IsHidden; }
    void HideStairsCrystal() { StairsVisible = StairsVisibleState::IsCrystalHidden; }
    bool IsStairsVisible() const { return StairsVisible.Value() != StairsVisibleState::IsHidden; }
};

// A floor as the path finder sees it.
class PathFinderMap final : public AStarPathFinder::IMap {
public:
    explicit PathFinderMap(const Floor& floor, std::vector<Loc> obstacles = {})
        : _floor(floor), _obstacles(std::move(obstacles)) {}
    int32_t Width() const override { return _floor.Cols(); }
    int32_t Height() const override { return _floor.Rows(); }
    AStarPathFinder::MoveTargetType CanMove(Position from, Position to) override;

private:
    const Floor& _floor;
    std::vector<Loc> _obstacles;
};

}  // namespace pelmora
