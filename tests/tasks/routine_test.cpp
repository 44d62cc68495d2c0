#include "tasks/routine.h"

#include <gtest/gtest.h>

namespace pelmora {
namespace {

Routine Child(std::string& log, int ticks) {
    struct Farewell {
        std::string& log;
        ~Farewell() { log += "unwound "; }
    } farewell{log};
    for (int i = 0; i < ticks; i++) {
        log += "child ";
        co_await NextFrame();
    }
}

Routine Parent(std::string& log) {
    co_await Child(log, 2);
    log += "parent ";
    co_await NextFrame();
    log += "end ";
}

TEST(Routine, NestedRoutineRunsInPlaceAndTheParentGoesOnInTheSameTick) {
    std::string log;
    RoutineRunner runner;
    const auto task = runner.Start(Parent(log));
    EXPECT_EQ(log, "child ");
    runner.Tick();
    runner.Tick();
    EXPECT_EQ(log, "child child unwound parent ");
    runner.Tick();
    EXPECT_TRUE(task.IsCompleted());
}

TEST(Routine, CancellingUnwindsWhatRuns) {
    std::string log;
    RoutineRunner runner;
    CancellationTokenSource source;
    const auto task = runner.Start(Parent(log), source.Token());
    source.Cancel();
    runner.Tick();
    EXPECT_EQ(log, "child unwound ");
    EXPECT_TRUE(task.IsCanceled());
}

TEST(Task, AwaitersGoOnInsideTheCallThatEndsTheTask) {
    TaskSource<int> source;
    int got = 0;
    const auto wait = [](Task<int> task, int& result) -> Task<> { result = co_await task; };
    const auto waiting = wait(source.Task(), got);
    EXPECT_FALSE(waiting.IsCompleted());
    source.TrySetResult(7);
    EXPECT_EQ(got, 7);
    EXPECT_TRUE(waiting.IsCompleted());
    EXPECT_FALSE(source.TrySetCanceled());
}

}  // namespace
}  // namespace pelmora
