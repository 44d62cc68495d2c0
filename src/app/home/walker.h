// The figures that walk about the hub and the ranch. Their owner steps their routines, so a walk ends with its walker.
#pragma once
#include "app/home/node_grid.h"
#include "base/random.h"
#include "dungeon/view/character_sprite.h"
#include "ui/buttons.h"

namespace pelmora {

// How a page's background shows the ground.
struct Projection {
    Vec2 Scale;         // canvas units for a hub unit; the origin is that of the page's <figures>
    float FigureScale;  // 1: as large as in a dungeon
};

// A sprite and the invisible button that follows it. The sprite becomes a sibling of the button.
class Walker {
public:
    Walker(CharacterType type, int32_t imageId, CommonButton& button, Projection projection);

    CharacterSprite Sprite;
    pelmora::Dir Dir = pelmora::Dir::S;

    CommonButton& Button() const { return _button; }
    void UpdatePosition(Vec2 position);  // of its feet, in hub units
    void PlayWalk(pelmora::Dir dir) { Sprite.PlayWalk(Dir = dir); }
    // Speed in hub units a second. A cancelled move ends where it is.
    Routine WaitMove(Vec2 from, Vec2 to, float speed, CancellationToken token = {});
    Routine WaitMotion(Motion motion, pelmora::Dir dir = pelmora::Dir::S, CancellationToken token = {});

private:
    CommonButton& _button;
    const Projection _projection;
};

// Wanders over a grid from a random cell. A tap ends its step and all its waits until ClearTap is called.
class GridWalker : public Walker {
public:
    GridWalker(CharacterType type, int32_t imageId, CommonButton& button, Projection projection, const NodeGrid& grid,
               VisualRandom& random);

    bool IsTapped() const { return _click.IsCancellationRequested(); }
    void ClearTap() { _click = {}; }

    // To a random neighbour; back only from a dead end. A step that a tap ends counts as taken.
    Routine WaitStep(float speed);
    Until Wait(float seconds) const;
    Routine WaitMotionOrTap(Motion motion) { return WaitMotion(motion, Dir, _click.Token()); }

private:
    const NodeGrid& _grid;
    VisualRandom& _random;
    NodePosition _position, _previous;
    CancellationTokenSource _click;
    Subscription _clicks;
};

// A uniform draw from a list that is not empty.
template <class T>
const T& ChooseAny(const std::vector<T>& items, VisualRandom& random) {
    return items[size_t(random.Range(0, int32_t(items.size())))];
}

}  // namespace pelmora
