// What happens thousands of times in a tick.
#include "engine/engine.h"
#include "goal.h"

using namespace pelmora;

static Routine Count(int& steps) {
    for (;;) {
        ++steps;
        co_await NextFrame();
    }
}

int main() {
    constexpr int kMany = 1000;
    RoutineRunner runner;
    int steps = 0;
    std::vector<Task<>> tasks;
    for (int i = 0; i < kMany; i++) tasks.push_back(runner.Start(Count(steps)));
    bench::Within("routine step", 10, kMany, [&] { runner.Tick(); });
    bench::Keep(steps);

    engine::Engine engine;
    std::vector<engine::Handle<engine::SceneObject>> handles;
    for (int i = 0; i < kMany; i++) handles.emplace_back(engine.World().AddChild("object"));
    bench::Within("handle read", 1, kMany, [&] {
        uintptr_t sum = 0;
        for (const auto& handle : handles) sum += uintptr_t(handle.Get());
        bench::Keep(sum);
    });
}
