// Makes a floor's map from a grid of characters: finds its rooms, floods parts of them and places the stairs.
#pragma once
#include <optional>

#include "dungeon/mapgen/map_model.h"

namespace pelmora::MapBuilder {

// Adds water, to at most this percentage of the rooms' cells.
MapData Build(Grid<char> grid, std::optional<Loc> stairs, int32_t waterRate, RandomBase& random);
// With the water that was drawn; rooms reach across it.
MapData BuildFixed(Grid<char> grid, std::optional<Loc> stairs, RandomBase& random);
// The same, but water ends a room.
MapData BuildFixedFromDebugFloor(Grid<char> grid, std::optional<Loc> stairs, RandomBase& random);

}  // namespace pelmora::MapBuilder
