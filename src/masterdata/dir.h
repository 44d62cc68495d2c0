#pragma once
#include <array>
#include <cstdint>

#include "base/random.h"

namespace pelmora {

// Clockwise from the top of the screen; odd ones are diagonal.
enum class Dir : int32_t { N = 0, NE = 1, E = 2, SE = 3, S = 4, SW = 5, W = 6, NW = 7 };

constexpr Dir Clockwise(Dir dir, int steps) {
    return Dir((int(dir) + steps) & 7);
}
constexpr Dir Anticlockwise(Dir dir, int steps) {
    return Clockwise(dir, -steps);
}
constexpr Dir DiagonallyRight(Dir dir) {
    return Clockwise(dir, 1);
}
constexpr Dir DiagonallyLeft(Dir dir) {
    return Clockwise(dir, -1);
}
constexpr Dir Right(Dir dir) {
    return Clockwise(dir, 2);
}
constexpr Dir Left(Dir dir) {
    return Clockwise(dir, -2);
}
constexpr Dir Opposite(Dir dir) {
    return Clockwise(dir, 4);
}
constexpr bool IsDiagonal(Dir dir) {
    return int(dir) & 1;
}

// Enemies take the first direction that fits, so the order of these lists is a rule.
constexpr std::array<Dir, 5> Forwards5(Dir front) {
    return {front, Clockwise(front, 1), Clockwise(front, -1), Clockwise(front, 2), Clockwise(front, -2)};
}
constexpr std::array<Dir, 8> Forwards8(Dir front) {
    return {front,
            Clockwise(front, 1),
            Clockwise(front, -1),
            Clockwise(front, 2),
            Clockwise(front, -2),
            Clockwise(front, 3),
            Clockwise(front, -3),
            Clockwise(front, 4)};
}

namespace Dirs {
constexpr std::array<Dir, 8> All = {Dir::N, Dir::NE, Dir::E, Dir::SE, Dir::S, Dir::SW, Dir::W, Dir::NW};
inline Dir RandomDir(RandomBase& random) {
    return Dir(random.Next(8));
}
inline std::array<Dir, 8> RandomDirs(RandomBase& random) {
    auto all = All;
    Shuffle(all, random);
    return all;
}
}  // namespace Dirs

}  // namespace pelmora
