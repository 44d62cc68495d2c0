// Whole processes (programs/), from their start to their end.
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <map>
#include <stdexcept>
#include <string>

#include "peers.h"
#include "storage/temporary_folder.h"

using namespace pelmora;

namespace {

struct Seconds {
    double Waited = 1e9, Processor = 1e9;
};

// A word behind the name is handed on to the program, and to SDL as its render driver.
Seconds Run(const std::string& name) {
    const size_t blank = name.find(' ');
    blank == name.npos ? unsetenv("SDL_RENDER_DRIVER") : setenv("SDL_RENDER_DRIVER", &name[blank + 1], true);
    const std::string file = BINARY_DIR "/bin/" + name.substr(0, blank);
    const char* const arguments[] = {file.c_str(), blank == name.npos ? nullptr : &name[blank + 1], nullptr};
    const auto start = std::chrono::steady_clock::now();
    pid_t child = 0;
    int status = 1;
    rusage used{};
    if (posix_spawn(&child, arguments[0], nullptr, nullptr, const_cast<char**>(arguments), environ) == 0)
        wait4(child, &status, 0, &used);
    if (status != 0) throw std::runtime_error(name + " failed");
    const auto seconds = [](timeval t) { return double(t.tv_sec) + double(t.tv_usec) / 1e6; };
    return {std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(),
            seconds(used.ru_utime) + seconds(used.ru_stime)};
}

// The programs take turns and the best of each counts, so that a busy machine slows them alike.
const Seconds& Best(const std::string& name) {
    static const auto all = [] {
        const TemporaryFolder data;
        setenv("XDG_DATA_HOME", data.Path.c_str(), true);
        if (!getenv("DISPLAY") && !getenv("WAYLAND_DISPLAY")) setenv("SDL_VIDEODRIVER", "offscreen", false);
        std::map<std::string, Seconds> best;
        for (const char* program : {"to_title software", "bare_window software", "to_title opengl",
                                    "bare_window opengl", "empty_run", "empty_run nothing"})
            best[program];
        for (int round = 0; round < 8; round++)
            for (auto& [program, least] : best) {
                const Seconds run = Run(program);
                least = {std::min(least.Waited, run.Waited), std::min(least.Processor, run.Processor)};
            }
        return best;
    }();
    return all.at(name);
}

void Process(benchmark::State& state, const char* ours, const char* peer, double Seconds::* what) {
    try {
        Duel duel;
        for (auto _ : state) duel.Add(Best(ours).*what, Best(peer).*what);
        duel.Report(state);
    } catch (const std::exception& e) {
        state.SkipWithError(e.what());
    }
}
// A start is measured as the player waits for it: pictures are unpacked on other cores meanwhile. It is held to one way
// of drawing, since the program chooses by the machine.
BENCHMARK_CAPTURE(Process, ToTitle, "to_title software", "bare_window software", &Seconds::Waited)->Iterations(1);
BENCHMARK_CAPTURE(Process, ToTitleOpenGl, "to_title opengl", "bare_window opengl", &Seconds::Waited)->Iterations(1);
BENCHMARK_CAPTURE(Process, EmptyRun, "empty_run", "empty_run nothing", &Seconds::Processor)->Iterations(1);

}  // namespace
