// Passes on what the player does with the window, the mouse, a touch screen, the keyboard and game pads.
#pragma once
#include <map>

#include "engine/screen.h"

struct _SDL_GameController;

namespace pelmora::engine {

class WindowEvents {
public:
    WindowEvents(Engine& engine, Screen& screen);
    ~WindowEvents();
    void Pump();  // before each tick
    void Wait();  // sleeps until there may be something to pump

private:
    Engine& _engine;
    Screen& _screen;
    std::map<int, _SDL_GameController*> _pads;
    bool _typing = false;
    Subscription _minimise;
};

}  // namespace pelmora::engine
