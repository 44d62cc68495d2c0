#pragma once
#include <functional>

namespace pelmora::engine {

class Engine;

// Opens the window and the sound card, and calls `tick` sixty times a second times the scale, until it returns false
// or the window is closed.
void RunInRealTime(Engine& engine, const std::function<bool()>& tick, const float& timeScale = 1);

}  // namespace pelmora::engine
