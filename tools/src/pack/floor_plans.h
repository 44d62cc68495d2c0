// Floors drawn as text become the number grids that the game reads.
#pragma once
#include <map>

#include "read_content.h"

struct FloorPlan {
    struct Thing {
        int row = 0, col = 0, id = 0;
    };
    std::vector<std::string> map;
    std::vector<Thing> enemies;

    char At(int row, int col) const;  // all around it is wall
    // Whether there is nothing but floor on the next cells above a sign, or below it.
    bool IsFreeAbove(char sign, int cells) const;
    bool IsFreeBelow(char sign, int cells) const { return IsFreeAbove(sign, -cells); }
};
using FloorPlans = std::map<int, FloorPlan>;

// Changes the rows of the fixed floors in place and gives what was drawn, by id.
FloorPlans LayFloors(Json& rows, const ContentReader::Ids& ids, Faults& faults);
