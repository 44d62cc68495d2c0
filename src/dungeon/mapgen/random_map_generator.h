#pragma once
#include "base/random.h"
#include "dungeon/core/grid.h"
#include "dungeon/core/lists.h"

namespace pelmora {

struct RandomMapParams {
    int32_t Rows = 0, Cols = 0;
    int32_t NumberOfRooms = 0;  // as many as there is space for
    int32_t DiggingRate = 0;    // attempts at an extra passage
};

// Walls, rooms and passages. The same seed always gives the same map: suspended runs and replays build it anew.
namespace RandomMapGenerator {
Grid<char> GenerateRandomMap(const RandomMapParams& params, SeededRandom& random);
}

}  // namespace pelmora
