// A floor's cells: '#' wall, '.' room, '+' passage, '~' water. Outside of the map everything is wall.
#pragma once
#include <memory>

#include "dungeon/core/room.h"
#include "tasks/events.h"

namespace pelmora {

enum class FloorType : int32_t { Normal = 0, Bottom = 1, BeforeBoss = 2 };
enum class StairsVisibleState : int32_t { IsShowing = 0, IsHidden = 1, IsCrystalHidden = 2 };

struct MapData {
    Grid<char> Data;
    std::vector<Room> Rooms;  // a room's id is its place here
    Loc StairsLoc;
};

class MapModel;

// What the player has seen of a floor: a bit for every passage cell, row by row, and in the last word one for every
// room. These words are what a suspended run keeps.
class MappingModel {
public:
    MappingModel(const MapModel& map, const std::vector<int32_t>& saved);
    Subject<Loc> Visited;          // also the cells of a room beside the passage that the player is in
    Subject<int32_t> RoomVisited;  // its id
    Subject<> Cleared;
    void VisitPassage(Loc loc, bool isBlindness);  // with all around it
    void VisitRoom(const Room& room, bool isBlindness);
    void VisitAll();
    void Clear();
    bool IsVisitedRoom(int32_t roomId) const;
    bool IsVisitedPassage(Loc loc) const;
    const std::vector<int32_t>& ToInterruptionData() const { return _bits; }

private:
    void VisitPassageInternal(Loc loc);
    bool IsVisited(std::size_t word, int32_t bit) const { return _bits[word] & Mask(bit); }
    bool Visit(std::size_t word, int32_t bit);  // whether that is new
    static int32_t Mask(int32_t bit) { return int32_t(1u << (bit & 31)); }

    const MapModel& _map;
    Grid<int16_t> _passageIndexTable;  // -1: no passage
    std::vector<int32_t> _bits;
};

class MapModel {
public:
    MapModel(pelmora::MapData data, int32_t mapChipId, pelmora::FloorType type,
             const std::vector<int32_t>& visits = {});
    MapModel(const MapModel&) = delete;

    const int32_t MapChipId;
    const pelmora::FloorType FloorType;
    Property<StairsVisibleState> StairsVisible{StairsVisibleState::IsShowing};
    std::unique_ptr<pelmora::MappingModel> MappingModel;

    int32_t Rows() const { return _data.Data.Rows(); }
    int32_t Cols() const { return _data.Data.Cols(); }
    std::vector<Room>& Rooms() { return _data.Rooms; }
    const std::vector<Room>& Rooms() const { return _data.Rooms; }
    Loc StairsLoc() const { return _data.StairsLoc; }

    bool InFloor(Loc loc) const { return _data.Data.Contains(loc.Row, loc.Col); }
    char GetCell(Loc loc) const { return _data.Data.Get(loc.Row, loc.Col, '#'); }
    bool IsWallCell(Loc loc) const { return GetCell(loc) == '#'; }
    bool IsRoomCell(Loc loc) const { return GetCell(loc) == '.'; }
    bool IsPassageCell(Loc loc) const { return GetCell(loc) == '+'; }
    bool IsWaterCell(Loc loc) const { return GetCell(loc) == '~'; }
    bool IsRoomCellOrPassageCell(Loc loc) const { return IsRoomCell(loc) || IsPassageCell(loc); }

    Room* FindRoom(Loc loc) const { return RoomOf(_roomMap, loc); }  // by its rectangle
    Room* FindRoomIncludingOuterEntrance(Loc loc) const { return RoomOf(_entranceMap, loc); }
    bool IsInnerEntrance(Loc loc) const {
        const auto* room = FindRoom(loc);
        return room && room->IsInnerEntrance(loc);
    }
    bool InRoom(Loc loc) const { return FindRoom(loc) != nullptr; }
    bool InRoomExcludeWallCell(Loc loc) const { return InRoom(loc) && !IsWallCell(loc); }
    bool IsSameRoom(Loc a, Loc b) const { return InRoom(a) && FindRoom(a) == FindRoom(b); }
    bool IsSameRoomIncludingOuterEntrance(Loc a, Loc b) const {
        const auto* room = FindRoomIncludingOuterEntrance(a);
        return room && room == FindRoomIncludingOuterEntrance(b);
    }
    // Of the four cells beside a passage cell; 0 for any other cell.
    int32_t GetNumberOfPassages(Loc loc) const { return _passageCount.Get(loc.Row, loc.Col, 0); }
    bool IsVisited(Loc loc) const;

private:
    Room* RoomOf(const Grid<int16_t>& map, Loc loc) const {
        const int id = map.Get(loc.Row, loc.Col, -1);
        return id < 0 ? nullptr : const_cast<Room*>(&_data.Rooms[std::size_t(id)]);
    }
    pelmora::MapData _data;
    Grid<int16_t> _roomMap, _entranceMap;
    Grid<int8_t> _passageCount;
};

}  // namespace pelmora
