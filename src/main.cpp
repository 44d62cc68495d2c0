// Opens the window and lets the game run in real time.
#include <SDL_messagebox.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <random>
#include <thread>

#include "app/shell/program.h"
#include "base/object_counter.h"
#include "engine/device.h"
#include "engine/speaker.h"
#include "engine/window_events.h"
#include "storage/folder_lock.h"

namespace {

using namespace pelmora;
using Clock = std::chrono::steady_clock;

std::string DataFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    const auto folder =
        data && *data ? std::filesystem::path(data) : std::filesystem::path(home ? home : ".") / ".local/share";
    return folder / "pelmora";
}

DateTime Now() {
    constexpr int64_t kSecondsBefore1970 = 62'135'596'800;
    const auto since = std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
    return DateTime{kSecondsBefore1970 * DateTime::kTicksPerSecond}.AddSeconds(since);
}

// The game sees ticks of a sixtieth of a second, however long a picture takes. After a stall it goes on where it was
// instead of racing to catch up.
void Run(Program& program, engine::Screen& screen, engine::Speaker& speaker) {
    constexpr auto step = std::chrono::nanoseconds(1'000'000'000 / kTicksPerSecond);
    constexpr int mostTicksAPicture = 5;
    engine::WindowEvents events(program.Engine(), screen);
    for (auto next = Clock::now();;) {
        for (int ticks = 0; Clock::now() >= next; ticks++) {
            if (ticks == mostTicksAPicture) {
                next = Clock::now();
                break;
            }
            events.Pump();
            if (program.Engine().Device().IsQuitting()) return;
            if (!program.Engine().Device().IsPaused()) {
                if (!program.Tick()) return;
                speaker.Update();
            }
            next += step;
        }
        screen.Draw();
        std::this_thread::sleep_until(next);
    }
}

// These texts are not in the tables, which may be what is damaged.
struct LastWords {
    const char *Ja, *En, *Zht;
};
int Stop(LastWords words, const std::exception& cause) {
    const auto language = engine::Device().SystemLanguage();
    const std::string text = language.starts_with("ja") ? words.Ja : language.starts_with("zh") ? words.Zht : words.En;
    const auto message = text + "\n(" + cause.what() + ")";
    std::fprintf(stderr, "%s\n", message.c_str());
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Pelmora", message.c_str(), nullptr);
    return 1;
}

}  // namespace

int main() {
#ifndef NDEBUG
    const OnExitBehaviour leaks(std::clog);
#endif
    try {
        const FolderLock lock(DataFolder());
        Program program({.dataFolder = DataFolder(),
                         .start = Now(),
                         .seed = std::random_device{}(),
                         .hasWindow = true,
                         .calendar = Now});
        engine::Screen screen(program.Engine());
        engine::Speaker speaker(program.Engine());
        Run(program, screen, speaker);
        return 0;
    } catch (const FolderInUseException& e) {
        return Stop({"Pelmora は、もう動いています。", "Pelmora is running already.", "Pelmora 已經在執行了。"}, e);
    } catch (const std::exception& e) {
        return Stop({"Pelmora を、つづけられません。", "Pelmora has to stop.", "Pelmora 無法繼續執行。"}, e);
    }
}
