#pragma once
#include "dungeon/core/grid.h"
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"

namespace pelmora {

// Which cells will be taken when everybody has done what is planned. Emptied by a new stamp, not by clearing.
class CharacterMap {
public:
    static constexpr int Size = 128;  // no floor is larger
    void Reset() { ++_uid; }
    bool IsOccupied(Loc loc) const { return At(loc).uid == _uid; }
    CharacterBase* GetCharacter(Loc loc) const { return At(loc).character; }  // only of an occupied cell
    // Of the four cells of a large body:
    bool IsOccupiedQuadAny(Loc loc) const;
    bool IsOccupiedQuad(Loc loc, const CharacterBase& character) const;  // it has them all
    bool CanOccupyQuad(Loc loc, const CharacterBase& character) const;   // nobody else is there
    void Occupy(Loc loc, CharacterBase& character);
    void Move(Loc from, Loc to, CharacterBase& character);

private:
    struct Cell {
        int32_t uid = -1;
        CharacterBase* character = nullptr;
    };
    const Cell& At(Loc loc) const {
        Check(loc);
        return _cells(loc.Row, loc.Col);
    }
    static void Check(Loc loc);  // throws outside of the map
    void Set(Loc loc, const CharacterBase& body, Cell cell);
    Grid<Cell> _cells{Size, Size};
    int32_t _uid = 0;
};

}  // namespace pelmora
