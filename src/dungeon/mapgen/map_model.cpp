#include "dungeon/mapgen/map_model.h"

namespace pelmora {

MapModel::MapModel(pelmora::MapData data, int32_t mapChipId, pelmora::FloorType type,
                   const std::vector<int32_t>& visits)
    : MapChipId(mapChipId),
      FloorType(type),
      _data(std::move(data)),
      _roomMap(Rows(), Cols(), -1),
      _entranceMap(Rows(), Cols(), -1),
      _passageCount(Rows(), Cols()) {
    for (const Room& room : Rooms()) {
        for (const Loc loc : room.Range()) _roomMap(loc.Row, loc.Col) = int16_t(room.Id);
        for (const Loc loc : room.Range(true)) _entranceMap(loc.Row, loc.Col) = int16_t(room.Id);
    }
    for (int r = 0; r < Rows(); r++)
        for (int c = 0; c < Cols(); c++) {
            if (!IsPassageCell({r, c})) continue;
            for (const Loc loc : Loc{r, c}.NeighborsCross()) _passageCount(r, c) += IsPassageCell(loc);
        }
    MappingModel = std::make_unique<pelmora::MappingModel>(*this, visits);
}

bool MapModel::IsVisited(Loc loc) const {
    const auto* room = FindRoom(loc);
    return room ? MappingModel->IsVisitedRoom(room->Id) : MappingModel->IsVisitedPassage(loc);
}

}  // namespace pelmora
