#pragma once
#include <optional>
#include <string>

#include "base/date_time.h"
#include "engine/scene.h"
#include "tasks/routine.h"

namespace pelmora {

class FloorTransitionView;

struct FloorTransitionTexts {
    std::string FloorName;  // of the dungeon; without one the curtain stays plain
    int32_t FloorNumber = 0, FloorCount = 0;
    std::optional<TimeSpan> ElapsedTime;  // in a time attack
    std::optional<int32_t> BestSeconds;   // of the best run, to compare it with
};

// The curtain between two floors. It lasts as long without a screen, so that a run's time is the same.
class FloorTransition {
public:
    // The screen may be null. When nothing is behind the curtain yet, it is closed from the first tick.
    FloorTransition(engine::SceneObject* screen, bool isNothingBehind)
        : _screen(screen), _isNothingBehind(isNothingBehind) {}
    FloorTransition(const FloorTransition&) = delete;
    ~FloorTransition();
    Routine FadeIn(FloorTransitionTexts texts);  // until it covers the screen and can be read
    Routine FadeOut();

private:
    engine::Handle<engine::SceneObject> _screen, _view;
    bool _isNothingBehind;
};

}  // namespace pelmora
