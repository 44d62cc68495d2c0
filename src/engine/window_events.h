// Passes on what the player does with the window, the mouse, a touch screen, the keyboard and game pads.
#pragma once
#include <map>

#include "engine/screen.h"

struct _SDL_GameController;

namespace pelmora::engine {

enum class Control : uint8_t;

class WindowEvents {
public:
    WindowEvents(Engine& engine, Screen& screen);
    ~WindowEvents();
    void Pump();  // before each tick
    void Wait();  // sleeps until there may be something to pump

private:
    // Several pads work as one: what any of them holds is held, and the stick that is pushed furthest counts.
    bool IsHeld(int button, int exceptOn = -1) const;
    void TellPads();
    void ReadSticks();
    void SetNumber(int key, bool isDown);

    Engine& _engine;
    Screen& _screen;
    std::map<int, _SDL_GameController*> _pads;
    std::map<Control, int> _pushed;              // how far, as last told
    int _heldNumbers = 0, _countingNumbers = 0;  // keys of the number pad: a bit for each, from 1 on
    bool _typing = false;
    Scope _subscriptions;
};

}  // namespace pelmora::engine
