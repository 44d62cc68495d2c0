#pragma once
#include <deque>
#include <string>
#include <vector>

#include "tasks/events.h"

namespace pelmora {

// The window of the log, two lines high; what comes later pushes the older lines up. Skills wait until the player has
// seen everything, so it goes on in the same way when nobody looks.
class DungeonMessageView {
public:
    static constexpr int kLines = 2;
    enum class ScrollState : int32_t { Hidden = 0, Scrolling = 1, ScrollFinished = 2 };
    DungeonMessageView();
    const int FontSize;  // English runs longer

    void Enqueue(std::vector<std::string> lines) { _queue.push_back(std::move(lines)); }
    bool HasNextMessage() const { return !_queue.empty(); }
    void Update();  // once per tick
    void Clear();   // what still waits stays

    ScrollState State() const { return _scrollState; }
    Property<std::vector<std::string>> Lines;
    Property<float> ScrollValue{1};  // 1: the upper lines are seen, 0: the lower ones

private:
    void Step();
    void Show(std::vector<std::string> lines);
    std::vector<std::string> TakeNext();
    ScrollState _scrollState = ScrollState::Hidden;
    int _scrollElapsed = 0;                       // ticks
    std::deque<std::vector<std::string>> _queue;  // the lines of each message
};

}  // namespace pelmora
