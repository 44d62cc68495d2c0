#include "engine/real_time.h"

#include <chrono>
#include <thread>

#include "engine/device.h"
#include "engine/engine.h"
#include "engine/screen.h"
#include "engine/speaker.h"
#include "engine/window_events.h"

namespace pelmora::engine {

// The game sees ticks of a sixtieth of a second, however long a picture takes. After a stall it goes on where it was
// instead of racing to catch up.
void RunInRealTime(Engine& engine, const std::function<bool()>& tick, const float& timeScale) {
    using Clock = std::chrono::steady_clock;
    constexpr int kMostTicksAPicture = 5;
    constexpr int kTicksBeforeTheWindow = 20;
    Speaker speaker(engine);
    // The first page has faded in when the window shows it; its pictures are unpacked while the window opens.
    for (int ticks = 0; ticks < kTicksBeforeTheWindow; ticks++)
        if (!tick()) return;
    Screen screen(engine);
    screen.Draw();
    WindowEvents events(engine, screen);
    for (auto next = Clock::now();;) {
        for (int ticks = 0; Clock::now() >= next; ticks++) {
            if (ticks == kMostTicksAPicture) {
                next = Clock::now();
                break;
            }
            events.Pump();
            // In the background nothing ticks and nothing is drawn.
            while (engine.Device().IsPaused() && !engine.Device().IsQuitting()) {
                events.Wait();
                events.Pump();
                next = Clock::now();
            }
            if (engine.Device().IsQuitting() || !tick()) return;
            speaker.Update();
            next += std::chrono::nanoseconds(int64_t(1e9 / kTicksPerSecond / timeScale));
        }
        screen.Draw();
        std::this_thread::sleep_until(next);
    }
}

}  // namespace pelmora::engine
