#pragma once

namespace pelmora {

class Program;

// Plays the game in a window, on the player's data folder, and returns the exit code. `prepare` is called before the
// first tick.
int RunInWindow(void (*prepare)(Program&) = nullptr);

}  // namespace pelmora
