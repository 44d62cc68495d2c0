#include <cstdio>

#include "dungeon/mapgen/map_model.h"

namespace pelmora {

MappingModel::MappingModel(const MapModel& map, const std::vector<int32_t>& saved)
    : _map(map), _passageIndexTable(map.Rows(), map.Cols(), -1) {
    int16_t passages = 0;
    for (int row = 0; row < map.Rows(); row++)
        for (int col = 0; col < map.Cols(); col++)
            if (map.IsPassageCell({row, col})) _passageIndexTable(row, col) = passages++;
    _bits.resize(std::size_t(passages + 31) / 32 + 1);
    if (saved.size() == _bits.size())
        _bits = saved;
    else if (!saved.empty())
        std::fputs("This floor has changed since it was saved, so its map is unknown again.\n", stderr);
}

bool MappingModel::Visit(std::size_t word, int32_t bit) {
    if (IsVisited(word, bit)) return false;
    _bits[word] |= Mask(bit);
    return true;
}
bool MappingModel::IsVisitedRoom(int32_t roomId) const {
    return IsVisited(_bits.size() - 1, roomId);
}
bool MappingModel::IsVisitedPassage(Loc loc) const {
    const int index = _passageIndexTable.Get(loc.Row, loc.Col, -1);
    return index >= 0 && IsVisited(std::size_t(index) / 32, index);
}

void MappingModel::VisitPassage(Loc loc, bool isBlindness) {
    if (isBlindness) return;
    for (int row = loc.Row - 1; row <= loc.Row + 1; row++)
        for (int col = loc.Col - 1; col <= loc.Col + 1; col++) VisitPassageInternal({row, col});
}
void MappingModel::VisitPassageInternal(Loc loc) {
    const int index = _passageIndexTable.Get(loc.Row, loc.Col, -1);
    if (index >= 0 ? Visit(std::size_t(index) / 32, index) : _map.InRoomExcludeWallCell(loc)) Visited.OnNext(loc);
}

void MappingModel::VisitRoom(const Room& room, bool isBlindness) {
    if (isBlindness || !Visit(_bits.size() - 1, room.Id)) return;
    RoomVisited.OnNext(room.Id);
    for (const Loc loc : room.OuterEntrances) VisitPassageInternal(loc);
}

void MappingModel::VisitAll() {
    _bits.assign(_bits.size(), -1);
    for (int row = 0; row < _map.Rows(); row++)
        for (int col = 0; col < _map.Cols(); col++)
            if (_map.IsPassageCell({row, col})) Visited.OnNext({row, col});
    for (const Room& room : _map.Rooms()) RoomVisited.OnNext(room.Id);
}

void MappingModel::Clear() {
    _bits.assign(_bits.size(), 0);
    Cleared.OnNext();
}

}  // namespace pelmora
