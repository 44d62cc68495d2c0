#include "dungeon/view/run_camera.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"

namespace pelmora {

namespace {

// How far the camera must move for them to stand between the player's numbers and the log: as many as fit, the nearest
// first. The player stays there, too, with a cell and a half of free sight on each side; puzzles lie north of their
// start, so there half a cell in the south is enough.
Vec2 FindLean(const Player& player, Vec2 camera) {
    constexpr float kCell = Config::ActualMapChipSize, kEast = Config::ViewWidth / 2, kNorth = 490, kSouth = -82,
                    kFree = kCell * 1.5f;
    const bool isPuzzle = player.Sys.Dungeon().IsPuzzle();
    std::vector<const Enemy*> seen;
    for (const auto* enemy : player.Sys.GetEnemies())
        if ((enemy->IsBoss() || isPuzzle) && enemy->Hp() > 0) seen.push_back(enemy);
    if (seen.empty()) return {};
    std::ranges::stable_sort(seen, {}, [&](const auto* enemy) { return enemy->ChebyshevDistance(player.Loc()); });

    const float own = player.Position().y - camera.y;
    Vec2 least{kFree - kEast, own - kNorth + kFree}, most{kEast - kFree, own - kSouth - (isPuzzle ? kCell / 2 : kFree)};
    const auto narrow = [](float& least, float& most, float low, float high) {
        least = std::clamp(low, least, most);
        most = std::clamp(high, least, most);
    };
    const auto show = [&](Vec2 corner, float size, float height) {  // from the middle of its upper left cell
        const float west = corner.x - camera.x - kCell / 2, north = corner.y - camera.y;
        narrow(least.x, most.x, west + size - kEast, west + kEast);
        narrow(least.y, most.y, north + height - kNorth, north + kCell / 2 - size - kSouth);
    };
    for (const auto* enemy : seen)  // a large one's crown or horns rise above its upper cells
        show(Vec2(enemy->Position()), kCell * (enemy->IsQuad() ? 2 : 1), kCell * (enemy->IsQuad() ? 1.6f : 1));
    if (isPuzzle) show(Vec2(player.Sys.Floor().StairsLoc().ToPosition()), kCell, kCell / 2);
    return {std::clamp(0.f, least.x, most.x), std::clamp(0.f, least.y, most.y)};
}

}  // namespace

Vec2 RunCamera::PlaceFor(const Player& player) const {
    return Vec2(player.Position()) + Vec2{0, player.Sys.Config.GetCameraOffsetY()} + _lean;
}
void RunCamera::Follow(const Player& player) const {
    if (auto* camera = player.Sys.Global.Camera.Get()) camera->SetLocalPosition(PlaceFor(player));
}
void RunCamera::Lean(const Player& player, float part) {
    const auto* camera = player.Sys.Global.Camera.Get();
    if (!camera || Vec2(camera->LocalPosition()) != PlaceFor(player)) return;
    const Vec2 goal = FindLean(player, PlaceFor(player) - _lean), rest = goal - _lean;
    if (rest == Vec2()) return;
    constexpr float kPace = 8;  // as a walking player, so that the picture does not swing there and back
    _lean = rest.Length() <= kPace ? goal : _lean + rest * std::max(part, kPace / rest.Length());
    Follow(player);
}

}  // namespace pelmora
