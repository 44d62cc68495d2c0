// A cell of a floor. Rows grow to the south, columns to the east.
#pragma once
#include <algorithm>
#include <cstdlib>
#include <functional>
#include <span>
#include <string>

#include "base/path_finder.h"
#include "engine/geometry.h"
#include "masterdata/dir.h"

namespace pelmora {

using engine::Vec2;
using engine::Vec3;

struct Loc {
    int32_t Row = 0, Col = 0;
    static const Loc Zero;

    constexpr bool operator==(const Loc&) const = default;
    constexpr Loc operator+(Loc o) const { return {Row + o.Row, Col + o.Col}; }
    constexpr Loc operator-(Loc o) const { return {Row - o.Row, Col - o.Col}; }

    constexpr Loc Forward(Dir front, int n = 1) const;
    constexpr Loc Backward(Dir front) const { return Forward(Opposite(front)); }

    // Lists of cells. Their orders are rules: whoever looks takes the first one that fits.
    constexpr std::array<Loc, 3> Forwards3(Dir f) const { return {Forward(f), Turned(f, 1), Turned(f, -1)}; }
    constexpr std::array<Loc, 3> ForwardsCross3(Dir f) const { return {Forward(f), Turned(f, 2), Turned(f, -2)}; }
    constexpr std::array<Loc, 5> Forwards5(Dir f) const { return Around<5>(pelmora::Forwards5(f)); }
    constexpr std::array<Loc, 6> Forwards5AndBackward(Dir f) const {
        return {Forward(f), Turned(f, 1), Turned(f, -1), Turned(f, 2), Turned(f, -2), Turned(f, 4)};
    }
    constexpr std::array<Loc, 8> Forwards8(Dir f) const { return Around<8>(pelmora::Forwards8(f)); }
    constexpr std::array<Loc, 2> ForwardsDiagonally(Dir f) const { return {Turned(f, 1), Turned(f, -1)}; }
    constexpr std::array<Loc, 2> Sides(Dir f) const { return {Turned(f, 2), Turned(f, -2)}; }
    constexpr std::array<Loc, 8> Neighbors() const {  // row by row
        return Around<8>({Dir::NW, Dir::N, Dir::NE, Dir::W, Dir::E, Dir::SW, Dir::S, Dir::SE});
    }
    constexpr std::array<Loc, 4> NeighborsCross() const { return Around<4>({Dir::N, Dir::S, Dir::W, Dir::E}); }

    // A large body fills four cells and is known by the upper left one.
    constexpr std::array<Loc, 4> Quad() const {
        return {*this, {Row + 1, Col}, {Row, Col + 1}, {Row + 1, Col + 1}};  // down before right
    }
    struct FrontCells;
    constexpr FrontCells FrontQuad(Dir front) const;

    constexpr bool IsNeighbor(Loc o) const { return ChebyshevDistance(o) == 1; }
    constexpr bool IsNeighborCross(Loc o) const { return ManhattanDistance(o) == 1; }
    constexpr bool IsDiagonal(Loc o) const { return Row != o.Row && Col != o.Col; }
    constexpr bool IsLine(Loc o) const { return !IsDiagonal(o) || Abs(Row - o.Row) == Abs(Col - o.Col); }
    constexpr int32_t SquareDistance(Loc o) const {
        return (Row - o.Row) * (Row - o.Row) + (Col - o.Col) * (Col - o.Col);
    }
    constexpr int32_t ManhattanDistance(Loc o) const { return Abs(Row - o.Row) + Abs(Col - o.Col); }
    constexpr int32_t ChebyshevDistance(Loc o) const { return std::max(Abs(Row - o.Row), Abs(Col - o.Col)); }
    constexpr Loc Sign() const { return {(Row > 0) - (Row < 0), (Col > 0) - (Col < 0)}; }
    constexpr Dir Toward(Loc to) const;                // by the signs of the differences only; north when there is none
    Loc NearestLoc(std::span<const Loc> cells) const;  // the first of equals
    Loc FarthestLoc(std::span<const Loc> cells) const;  // the first of equals

    Vec3 ToPosition() const;  // its middle in the world

    constexpr int32_t ToInterruptionData() const { return Row << 8 | Col; }
    static constexpr Loc From(int32_t data) { return {data >> 8 & 255, data & 255}; }
    constexpr Position ToGraphPosition() const { return {Col, Row}; }
    static constexpr Loc FromGraphPosition(Position p) { return {p.Y, p.X}; }
    std::string ToString() const;

private:
    static constexpr int32_t Abs(int32_t n) { return n < 0 ? -n : n; }
    constexpr Loc Turned(Dir front, int steps) const { return Forward(Clockwise(front, steps)); }
    template <std::size_t n>
    constexpr std::array<Loc, n> Around(const std::array<Dir, n>& dirs) const {
        std::array<Loc, n> cells;
        for (std::size_t i = 0; i < n; i++) cells[i] = Forward(dirs[i]);
        return cells;
    }
};
inline constexpr Loc Loc::Zero{};

struct Loc::FrontCells {  // one or two
    std::array<Loc, 2> cells;
    int count;
    constexpr const Loc* begin() const { return cells.data(); }
    constexpr const Loc* end() const { return cells.data() + count; }
};

constexpr Loc Delta(Dir dir) {
    constexpr Loc kSteps[] = {{-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}};
    return kSteps[int(dir) & 7];
}
constexpr Loc Loc::Forward(Dir front, int n) const {
    const Loc step = Delta(front);
    return {Row + n * step.Row, Col + n * step.Col};
}
constexpr Dir Loc::Toward(Loc to) const {
    constexpr Dir kDirs[3][3] = {{Dir::NW, Dir::N, Dir::NE}, {Dir::W, Dir::N, Dir::E}, {Dir::SW, Dir::S, Dir::SE}};
    const Loc sign = (to - *this).Sign();
    return kDirs[sign.Row + 1][sign.Col + 1];
}
constexpr Loc::FrontCells Loc::FrontQuad(Dir front) const {
    const Loc step = Delta(front);
    const Loc corner = *this + Loc{step.Row > 0 ? 2 : step.Row, step.Col > 0 ? 2 : step.Col};
    if (pelmora::IsDiagonal(front)) return {{corner}, 1};
    return {{corner, corner + (step.Row ? Loc{0, 1} : Loc{1, 0})}, 2};
}

// Whoever stands on a floor.
struct ILocatable {
    virtual ~ILocatable() = default;
    virtual bool IsQuad() const = 0;
    virtual pelmora::Loc Loc() const = 0;
};
// Calls visit with every cell that it covers.
template <class Visit>
void ForEachLoc(const ILocatable& thing, Visit visit) {
    if (!thing.IsQuad()) return (void)visit(thing.Loc());
    for (const Loc loc : thing.Loc().Quad()) visit(loc);
}

struct Line {
    Vec3 Start, End;
};
struct Size {
    float Width = 0, Height = 0;
};

}  // namespace pelmora

template <>
struct std::hash<pelmora::Loc> {
    std::size_t operator()(pelmora::Loc loc) const { return std::size_t(loc.Row * 4099 + loc.Col); }
};
