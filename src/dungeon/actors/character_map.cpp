#include "dungeon/actors/character_map.h"

#include <algorithm>
#include <stdexcept>

#include "dungeon/actors/character_base.h"

namespace pelmora {

void CharacterMap::Check(Loc loc) {
    if (unsigned(loc.Row) >= Size || unsigned(loc.Col) >= Size)
        throw std::out_of_range("no such cell: " + loc.ToString());
}
void CharacterMap::Set(Loc loc, const CharacterBase& body, Cell cell) {
    const auto set = [&](Loc l) {
        Check(l);
        _cells(l.Row, l.Col) = cell;
    };
    if (!body.IsQuad()) return set(loc);
    for (const Loc l : loc.Quad()) set(l);
}

bool CharacterMap::IsOccupiedQuadAny(Loc loc) const {
    return std::ranges::any_of(loc.Quad(), [&](Loc l) { return IsOccupied(l); });
}
bool CharacterMap::IsOccupiedQuad(Loc loc, const CharacterBase& character) const {
    return std::ranges::all_of(loc.Quad(), [&](Loc l) { return IsOccupied(l) && GetCharacter(l) == &character; });
}
bool CharacterMap::CanOccupyQuad(Loc loc, const CharacterBase& character) const {
    return std::ranges::none_of(loc.Quad(), [&](Loc l) { return IsOccupied(l) && GetCharacter(l) != &character; });
}

void CharacterMap::Occupy(Loc loc, CharacterBase& character) {
    Set(loc, character, {_uid, &character});
}
void CharacterMap::Move(Loc from, Loc to, CharacterBase& character) {
    Set(from, character, {});
    Occupy(to, character);
}

}  // namespace pelmora
