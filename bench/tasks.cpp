// What happens thousands of times in a tick.
#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "peers.h"

using namespace pelmora;

namespace {

constexpr int kMany = 1000;

Routine Count(int& steps) {
    for (;;) {
        ++steps;
        co_await NextFrame();
    }
}

// A coroutine without anything around it.
struct Bare {
    struct promise_type {
        Bare get_return_object() { return {std::coroutine_handle<promise_type>::from_promise(*this)}; }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() {}
    };
    std::coroutine_handle<> Frame;
};
Bare CountBare(int& steps) {
    for (;;) {
        ++steps;
        co_await std::suspend_always();
    }
}

void ThousandRoutineSteps(benchmark::State& state) {
    RoutineRunner runner;
    int steps = 0;
    std::vector<Task<>> tasks;
    std::vector<std::coroutine_handle<>> bare;
    for (int i = 0; i < kMany; i++) {
        tasks.push_back(runner.Start(Count(steps)));
        bare.push_back(CountBare(steps).Frame);
    }
    Compare(
        state, [&] { runner.Tick(); },
        [&] {
            for (const auto frame : bare) frame.resume();
        });
    benchmark::DoNotOptimize(steps);
    for (const auto frame : bare) frame.destroy();
}
BENCHMARK(ThousandRoutineSteps);

void ThousandHandleReads(benchmark::State& state) {
    engine::Engine engine;
    std::vector<engine::Handle<engine::SceneObject>> handles;
    std::vector<std::shared_ptr<int>> objects;
    std::vector<std::pair<int*, std::weak_ptr<int>>> pointers;  // asked without locking, which takes ten times as long
    for (int i = 0; i < kMany; i++) {
        handles.emplace_back(engine.World().AddChild("object"));
        const auto& object = objects.emplace_back(std::make_shared<int>());
        pointers.emplace_back(object.get(), object);
    }
    const auto read = [](const auto& all, auto get) {
        uintptr_t sum = 0;
        for (const auto& one : all) sum += uintptr_t(get(one));
        benchmark::DoNotOptimize(sum);
    };
    Compare(
        state, [&] { read(handles, [](const auto& handle) { return handle.Get(); }); },
        [&] { read(pointers, [](const auto& p) { return p.second.expired() ? nullptr : p.first; }); });
}
BENCHMARK(ThousandHandleReads);

}  // namespace
