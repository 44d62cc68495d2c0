// What happens thousands of times in a tick.
#include <benchmark/benchmark.h>

#include "engine/engine.h"

using namespace pelmora;

namespace {

constexpr int kMany = 1000;

Routine Count(int& steps) {
    for (;;) {
        ++steps;
        co_await NextFrame();
    }
}

void ThousandRoutineSteps(benchmark::State& state) {
    RoutineRunner runner;
    int steps = 0;
    std::vector<Task<>> tasks;
    for (int i = 0; i < kMany; i++) tasks.push_back(runner.Start(Count(steps)));
    for (auto _ : state) runner.Tick();
    benchmark::DoNotOptimize(steps);
}
BENCHMARK(ThousandRoutineSteps);

void ThousandHandleReads(benchmark::State& state) {
    engine::Engine engine;
    std::vector<engine::Handle<engine::SceneObject>> handles;
    for (int i = 0; i < kMany; i++) handles.emplace_back(engine.World().AddChild("object"));
    for (auto _ : state) {
        uintptr_t sum = 0;
        for (const auto& handle : handles) sum += uintptr_t(handle.Get());
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(ThousandHandleReads);

}  // namespace
