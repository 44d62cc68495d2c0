#pragma once
#include "base/date_time.h"
#include "tasks/routine.h"

namespace pelmora {

// How long a run has been played. It counts ticks, so changing the device's clock has no effect.
class PlayTimer {
public:
    PlayTimer() = default;
    explicit PlayTimer(int32_t initialTotalSeconds) : _ticks(int64_t(initialTotalSeconds) * kTicksPerSecond) {}
    void Reset() { *this = {}; }
    void Start() { _isStarted = true; }
    void Pause() { _isPaused |= _isStarted; }
    void Continue() { _isPaused = false; }
    void Tick() { _ticks += _isStarted && !_isPaused; }
    TimeSpan ElapsedTime() const { return {_isStarted ? _ticks * TimeSpan::kTicksPerSecond / kTicksPerSecond : 0}; }
    int32_t ElapsedSeconds() const { return int32_t(ElapsedTime().TotalSeconds()); }

private:
    int64_t _ticks = 0;
    bool _isStarted = false, _isPaused = false;
};

}  // namespace pelmora
