#include "app/home/walker.h"

#include <cmath>

#include "engine/task_helper.h"

namespace pelmora {

Walker::Walker(CharacterType type, int32_t imageId, CommonButton& button, Projection projection)
    : Sprite(type, imageId, *button.Object().Parent()), _button(button), _projection(projection) {
    Sprite.UpdateScale({projection.FigureScale, projection.FigureScale});
}

void Walker::UpdatePosition(Vec2 position) {
    constexpr float originAboveFeet = 45;  // of a figure on one cell, see content/art/guide.md
    const Vec2 place{position.x * _projection.Scale.x,
                     position.y * _projection.Scale.y + originAboveFeet * _projection.FigureScale};
    // The depth follows the height on the screen and stays below 1, where the shadows are.
    Sprite.UpdatePosition({place.x, place.y, (position.y + 1000) / 2000});
    _button.Object().Rect()->SetAnchoredPosition(place);
}

Routine Walker::WaitMove(Vec2 from, Vec2 to, float speed, CancellationToken token) {
    const int ticks = TicksOf(std::hypot(to.x - from.x, to.y - from.y) / speed);
    for (int tick = 1; tick <= ticks && !token.IsCancellationRequested(); tick++) {
        UpdatePosition(from + (to - from) * (float(tick) / float(ticks)));
        co_await NextFrame();
    }
}

Routine Walker::WaitMotion(Motion motion, pelmora::Dir dir, CancellationToken token) {
    Sprite.Play(motion, dir);
    while (Sprite.IsAnimationRunning() && !token.IsCancellationRequested()) co_await NextFrame();
}

GridWalker::GridWalker(CharacterType type, int32_t imageId, CommonButton& button, Projection projection,
                       const NodeGrid& grid, VisualRandom& random)
    : Walker(type, imageId, button, projection),
      _grid(grid),
      _random(random),
      _position(ChooseAny(grid.Nodes, random)),
      _clicks(button.Click().Subscribe([this](CommonView&) { _click.Cancel(); })) {
    UpdatePosition(_position.ToVector(grid.StartPosition));
}

Routine GridWalker::WaitStep(float speed) {
    auto candidates = _grid.GetNextPositions(_position);
    if (candidates.size() > 1) std::erase(candidates, _previous);
    _previous = std::exchange(_position, ChooseAny(candidates, _random));
    const Vec2 from = _previous.ToVector(_grid.StartPosition), to = _position.ToVector(_grid.StartPosition);
    PlayWalk(GetDirection(from, to));
    return WaitMove(from, to, speed, _click.Token());
}

Until GridWalker::Wait(float seconds) const {
    return engine::WaitSeconds(seconds, {}, _click.Token());
}

}  // namespace pelmora
