// Floors drawn as text become the number grids that the game reads.
#pragma once
#include <map>

#include "read_content.h"

struct Drawing {
    struct Thing {
        int row = 0, col = 0, id = 0;
    };
    std::vector<std::string> map;
    std::vector<Thing> enemies;
    // What stands in a cell; all around the drawing is wall.
    char At(int row, int col) const {
        const bool inside = row >= 0 && row < int(map.size()) && col >= 0 && col < int(map[size_t(row)].size());
        return inside ? map[size_t(row)][size_t(col)] : '#';
    }
};

// Changes the rows of the fixed floors in place and gives what was drawn, by id.
std::map<int, Drawing> LayFloors(Json& rows, Faults& faults);
