// The engine without a screen, for one tick: what every test and script pays.
#include "engine/engine.h"

int main() {
    pelmora::engine::Engine().Tick();
}
