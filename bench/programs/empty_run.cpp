// The engine without a screen, for one tick: what every test and script pays. With an argument it does nothing, and is
// its own peer.
#include "engine/engine.h"

int main(int count, char**) {
    if (count == 1) pelmora::engine::Engine().Tick();
}
