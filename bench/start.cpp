// Whole processes (programs/), from their start to their end.
#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <map>
#include <stdexcept>
#include <string>

#include "storage/temporary_folder.h"

namespace {

struct Seconds {
    double Waited = 1e9, Processor = 1e9;
};

// "to_title opengl" names the render driver, too.
Seconds Run(const std::string& name) {
    const size_t blank = name.find(' ');
    blank == name.npos ? unsetenv("SDL_RENDER_DRIVER") : setenv("SDL_RENDER_DRIVER", &name[blank + 1], true);
    const std::string file = BINARY_DIR "/bin/" + name.substr(0, blank);
    const char* const arguments[] = {file.c_str(), nullptr};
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
        const pelmora::TemporaryFolder data;
        setenv("XDG_DATA_HOME", data.Path.c_str(), true);
        if (!getenv("DISPLAY") && !getenv("WAYLAND_DISPLAY")) setenv("SDL_VIDEODRIVER", "offscreen", false);
        std::map<std::string, Seconds> best{
            {"to_title", {}}, {"to_title opengl", {}}, {"bare_window opengl", {}}, {"empty_run", {}}};
        for (int round = 0; round < 12; round++)
            for (auto& [program, least] : best) {
                const Seconds run = Run(program);
                least = {std::min(least.Waited, run.Waited), std::min(least.Processor, run.Processor)};
            }
        return best;
    }();
    return all.at(name);
}

void Process(benchmark::State& state, const char* name, double Seconds::* what) {
    try {
        for (auto _ : state) state.SetIterationTime(Best(name).*what);
    } catch (const std::exception& e) {
        state.SkipWithError(e.what());
    }
}
// A start is measured as the player waits for it: pictures are unpacked on other cores meanwhile. Without a graphics
// card the program does without OpenGL, so it is also measured held to it, like the bare window.
BENCHMARK_CAPTURE(Process, ToTitle, "to_title", &Seconds::Waited)->UseManualTime()->Iterations(1);
BENCHMARK_CAPTURE(Process, ToTitleOpenGl, "to_title opengl", &Seconds::Waited)->UseManualTime()->Iterations(1);
BENCHMARK_CAPTURE(Process, BareWindow, "bare_window opengl", &Seconds::Waited)->UseManualTime()->Iterations(1);
BENCHMARK_CAPTURE(Process, EmptyRun, "empty_run", &Seconds::Processor)->UseManualTime()->Iterations(1);

}  // namespace
