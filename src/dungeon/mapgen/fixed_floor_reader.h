#pragma once
#include <optional>

#include "dungeon/core/grid.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/loc.h"
#include "masterdata/floor.h"

namespace pelmora {

// A floor drawn by hand, with whatever stands on it, in the cells of the finished map.
class FixedFloorReader {
public:
    explicit FixedFloorReader(const FixedFloorMaster& master);

    struct FixedMapData {
        Grid<char> Map;
        std::optional<Loc> PlayerLoc, StairsLoc;
    };
    struct FixedData {
        int32_t Id;  // of its master
        pelmora::Loc Loc;
    };
    using Things = std::vector<FixedData>;
    using Layer = std::optional<Things>;  // none: left to the lottery

    FixedMapData MapData;
    Layer Enemies, Items, Traps, Tips;
};

// A drawing without the wall around it, and where it began.
std::pair<Grid<char>, Loc> TrimMargin(const Grid<char>& grid);
Grid<char> WithMargin(const Grid<char>& grid, int marginRow, int marginCol);

}  // namespace pelmora
