// Places between cells, for what walks, lunges and flies.
#pragma once
#include "dungeon/core/config.h"

namespace pelmora {

// On the way from a to b, at the depth z.
inline Vec3 Lerp(Vec3 a, Vec3 b, float t, float z) {
    t = std::clamp(t, 0.f, 1.f);
    return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t, z};
}

// Around the player this is all that can be seen.
inline constexpr float GameScreenRadius = Config::ActualMapChipSize * 4.4f / 0.70710677f;

// As far towards dst as the screen around src reaches; a straight line leaves it earlier than a slanting one.
inline Vec3 ClampInScreen(Vec3 src, Vec3 dst) {
    const Vec2 way = Vec2(dst) - Vec2(src);
    const float reach = Config::ActualMapChipSize * (way.x == 0 || way.y == 0 ? 4.4f : 6.f);
    return way.Length() <= reach ? dst : Lerp(src, dst, reach / way.Length(), dst.z);
}

// Which cells of a large body face a target, and in which direction.
struct QuadFront {
    Loc::FrontCells Cells;
    pelmora::Dir Dir;
};
inline QuadFront CalcFrontQuad(Loc quadLoc, Loc target) {
    const auto quad = quadLoc.Quad();
    const Loc nearest = target.NearestLoc(quad);
    const Dir dir = nearest.Toward(target);
    if (IsDiagonal(dir)) return {{{nearest}, 1}, dir};
    const Loc side = nearest.Forward(Right(dir));
    const bool isInside = std::ranges::find(quad, side) != quad.end();
    return {{{nearest, isInside ? side : nearest.Forward(Left(dir))}, 2}, dir};
}

}  // namespace pelmora
