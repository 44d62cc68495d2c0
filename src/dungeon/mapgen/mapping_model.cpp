#include "dungeon/mapgen/map_model.h"

namespace pelmora {

MappingModel::MappingModel(const MapModel& map, const std::vector<int32_t>& data) : _map(map), _bits(data) {}
void MappingModel::VisitPassage(Loc, bool) {
    (void)_map;
}
void MappingModel::VisitRoom(const Room&, bool) {}
void MappingModel::VisitAll() {}
void MappingModel::Clear() {}
bool MappingModel::IsVisitedRoom(int32_t) const {
    return false;
}
bool MappingModel::IsVisitedPassage(Loc) const {
    return false;
}

}  // namespace pelmora
