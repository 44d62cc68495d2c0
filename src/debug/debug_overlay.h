// The developers' overlay above every page: a button for the debug info dialog, measurements, the log, and during a
// run the buttons for its debug menu and its warnings and errors.
#pragma once
#include <chrono>
#include <streambuf>

#include "dungeon/core/config.h"
#include "engine/graphic.h"
#include "storage/storage.h"
#include "tasks/bindable.h"

namespace pelmora {

class Program;

// Counts drawn pictures, not ticks. It draws nothing itself.
class FramePerSecond final : public engine::Graphic {
public:
    FramePerSecond() { IsRaycastTarget = false; }
    void Draw(engine::Painter&) override;
    std::string GetFps();  // the average since the last call; empty when nothing was drawn

private:
    std::optional<std::chrono::steady_clock::time_point> _last;
    float _rateSum = 0;
    int _frameCount = 0;
};

class DebugInfoViewModel final : public BindableBase, private std::streambuf {
public:
    explicit DebugInfoViewModel(pelmora::Program& program);
    ~DebugInfoViewModel() override { ShowLog = false; }

    pelmora::Program& Program;
    Property<bool> ShowDebugButton, IsFps, IsMemoryUsage, IsBuildNumber;  // stored
    Property<bool> ShowLog;                                               // while it is on, std::clog is copied to Log
    Property<std::string> Log;                                            // its latest line
    DebugConfig Config;                                                   // for every run, until the program ends

    std::string Text(FramePerSecond& frames) const;  // the measurements that are switched on

private:
    int overflow(int c) override;
    LocalFolderKeyValueStorage _store;
    std::streambuf* _console = nullptr;  // what std::clog wrote to before
    std::string _line;
    Scope _subscriptions;
};

void CreateDebugButton(Program& program);

}  // namespace pelmora
