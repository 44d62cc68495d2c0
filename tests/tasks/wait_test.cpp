#include <gtest/gtest.h>

#include "tasks/interval_updater.h"
#include "tasks/task_helper.h"
#include "tasks/timeline.h"

namespace pelmora {
namespace {

struct Waits : testing::Test {
    Waits() {
        errors = scheduler.UnhandledException().Subscribe([this](const std::exception_ptr& e) {
            try {
                std::rethrow_exception(e);
            } catch (const std::exception& x) {
                reported += std::string(x.what()) + " ";
            }
        });
    }
    // How many ticks pass until the task has ended.
    template <class T>
    int TicksUntil(const Task<T>& task, int most = 1000) {
        int ticks = 0;
        while (!task.IsCompleted() && ticks < most) scheduler.Tick(), ticks++;
        return ticks;
    }
    Scheduler scheduler;
    std::string reported;
    Subscription errors;
};

TEST_F(Waits, EndInTheTickThatTheyName) {
    EXPECT_EQ(TicksUntil(DelayFrame(0)), 1);
    EXPECT_EQ(TicksUntil(DelayFrame(2)), 3);
    EXPECT_EQ(TicksUntil(DelayFrame(-1)), 1000);
    EXPECT_EQ(TicksUntil(Delay(TimeSpan::FromSeconds(1))), 61);  // strictly later than a second
    EXPECT_EQ(TicksUntil(Delay(TimeSpan{})), 0);
    EXPECT_EQ(TicksUntil(WaitUntil([] { return true; })), 1);
    EXPECT_EQ(TicksUntil(OnNextFrame([] { return DelayFrame(0); })), 3);
}

TEST_F(Waits, MeetCancellationsEachInTheirWay) {
    CancellationTokenSource before, midway;
    before.Cancel();
    EXPECT_TRUE(DelayFrame(3, before.Token()).IsCanceled());
    EXPECT_EQ(Delay(TimeSpan{}, before.Token()).Status(), TaskStatus::Completed);
    const auto frames = DelayFrame(30, midway.Token()), until = WaitUntil([] { return false; }, midway.Token()),
               span = Delay(TimeSpan::FromSeconds(9), midway.Token());
    scheduler.Tick();
    midway.Cancel();
    scheduler.Tick();
    EXPECT_EQ(frames.Status(), TaskStatus::Completed);
    EXPECT_EQ(until.Status(), TaskStatus::Completed);
    EXPECT_TRUE(span.IsCanceled());
}

TEST_F(Waits, OneThatThrowsStopsNobodyElse) {
    struct Broken : IUpdatable {
        void Update() override { throw std::runtime_error("broken"); }
        bool IsDisposed() const override { return false; }
        void Dispose() override {}
    };
    scheduler.Updatables().Add(std::make_shared<Broken>());
    EXPECT_EQ(TicksUntil(DelayFrame(4)), 5);
    EXPECT_EQ(reported, "broken ");  // once, not in every tick
    const auto failing = scheduler.UnhandledException().Subscribe([](const auto&) { throw std::logic_error("x"); });
    scheduler.Queue().Post([] { throw std::runtime_error("posted"); });
    scheduler.Queue().Post([] { throw Cancelled{}; });
    scheduler.Queue().Post([this] { Post([this] { reported += "last"; }); });
    scheduler.Tick();
    EXPECT_EQ(reported, "broken posted last");
    EXPECT_TRUE(WaitUntil([]() -> bool { throw std::runtime_error("x"); }).Status() == TaskStatus::Running);
}

TEST_F(Waits, AreCancelledWhenTheProgramEnds) {
    std::string log;
    const auto work = [](std::string& l) -> Task<> {
        try {
            co_await DelayFrame(5);
        } catch (const Cancelled&) {
            l += "unwound ";
            throw;
        }
    };
    const auto task = work(log);
    const auto routine = StartCoroutine([](std::string& l) -> Routine {
        struct Farewell {
            std::string& log;
            ~Farewell() { log += "destroyed "; }
        } farewell{l};
        co_await Seconds(1);
    }(log));
    scheduler.Tick();
    scheduler.Queue().Post([&] { log += "posted "; });
    testing::internal::CaptureStderr();
    scheduler.Stop();
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "UpdatableCollection.Stop start: 1\nUpdatableSynchronizationContext.Stop start: 1\n"
              "UpdatableSynchronizationContext.Stop loop: 0\n");
    EXPECT_EQ(log, "destroyed unwound posted ");
    EXPECT_TRUE(task.IsCanceled() && routine.IsCanceled());
    EXPECT_TRUE(DelayFrame(1).IsCanceled());
}

RoutineOf<int> Choose(int frames) {
    for (int i = 0; i < frames; i++) co_await NextFrame();
    if (frames > 3) throw std::runtime_error("too long");
    co_return frames;
}

TEST_F(Waits, RoutinesTellTheirResult) {
    const auto task = StartCoroutine(Choose(2));
    EXPECT_EQ(TicksUntil(task), 2);
    EXPECT_EQ(task.Result(), 2);
    const auto failing = StartCoroutine(Choose(4));
    TicksUntil(failing);
    EXPECT_THROW(failing.Result(), std::runtime_error);

    int last = 0;
    const auto early = StartCoroutine<int>([&](TaskSource<int> result) {
        return [](TaskSource<int> r, int& l) -> Routine {
            r.TrySetResult(7);
            co_await NextFrame();
            l = 8;
        }(result, last);
    });
    EXPECT_EQ(early.Result(), 7);
    scheduler.Tick();
    EXPECT_EQ(last, 8);
}

TEST_F(Waits, ACancelledRoutineFirstLetsItsTaskEnd) {
    CancellationTokenSource source;
    TaskSource<> dialog;
    const auto routine = StartCoroutine([](Task<> d) -> Routine { co_await d; }(dialog.Task()), source.Token());
    source.Cancel();
    scheduler.Tick();
    EXPECT_FALSE(routine.IsCompleted());
    dialog.TrySetResult();
    scheduler.Tick();
    EXPECT_TRUE(routine.IsCanceled());

    CancellationTokenSource late;  // cancelled by the last step itself
    const auto last = [](CancellationTokenSource& s) -> Routine {
        s.Cancel();
        co_return;
    };
    EXPECT_TRUE(StartCoroutine(last(late), late.Token()).IsCanceled());
}

TEST_F(Waits, IntervalsRunAtOnceAndUntilTheyAreEnded) {
    int runs = 0;
    auto updates = IntervalUpdater::Start(
        [&] {
            runs++;
            throw std::runtime_error("ignored");
        },
        TimeSpan::FromSeconds(0.5));
    EXPECT_EQ(runs, 1);
    for (int i = 0; i < 62; i++) scheduler.Tick();
    EXPECT_EQ(runs, 3);
    updates.Dispose();
    for (int i = 0; i < 62; i++) scheduler.Tick();
    EXPECT_EQ(runs, 3);
    EXPECT_EQ(reported, "");
    const auto ending =
        IntervalUpdater::Start([]() -> std::optional<IntervalUpdateOptions> { throw std::runtime_error("end"); },
                               TimeSpan::FromSeconds(1), ErrorHandlingMethod::End);
    EXPECT_EQ(reported, "end ");
}

TEST_F(Waits, IntervalsBeginWhenTheirWorkIsDone) {
    std::vector<TaskSource<std::optional<IntervalUpdateOptions>>> runs;
    CancellationToken last;
    auto updates = IntervalUpdater::Start(
        [&](CancellationToken token) { return last = token, runs.emplace_back().Task(); }, TimeSpan::FromSeconds(0.5));
    for (int i = 0; i < 62; i++) scheduler.Tick();
    EXPECT_EQ(runs.size(), 1u);
    runs[0].TrySetResult(std::nullopt);
    for (int i = 0; i < 32; i++) scheduler.Tick();
    EXPECT_EQ(runs.size(), 2u);
    updates.Dispose();
    EXPECT_TRUE(last.IsCancellationRequested());
}

TEST_F(Waits, TimelinesPlayTheirCycles) {
    const auto run = [&](auto set) {
        const auto animation = std::make_shared<FloatAnimation>(0.f, 10.f, TimeSpan::FromSeconds(0.1));  // six ticks
        set(*animation);
        std::string values;
        const auto task =
            StartAsync(animation, [&] { values += std::to_string(int(animation->Value() + 0.5f)) + " "; });
        TicksUntil(task, 30);
        return values;
    };
    EXPECT_EQ(run([](auto&) {}), "2 3 5 7 8 10 ");
    EXPECT_EQ(run([](auto& a) { a.SpeedRatio = 2; }), "3 7 10 ");
    EXPECT_EQ(run([](auto& a) { a.AutoReverse = true; }), "2 3 5 7 8 10 8 7 5 3 2 0 ");
    EXPECT_EQ(run([](auto& a) { a.RepeatCount = 2; }), "2 3 5 7 8 10 2 3 5 7 8 10 ");
    EXPECT_EQ(run([](auto& a) { a.IsActive = [] { return false; }; }), "10 ");
    EXPECT_EQ(run([](auto& a) { a.Duration = {}; }), "10 ");
    EXPECT_EQ(run([](auto& a) { a.RepeatCount = 0; }), "");
    EXPECT_EQ(run([](auto& a) {
                  a.Clock = [now = DateTime()]() mutable { return now = now + TimeSpan::FromMilliseconds(50); };
              }),
              "5 10 ");
    IntegerAnimation whole(-5, 5, TimeSpan::FromSeconds(1));
    whole.Start();
    for (int i = 0; i < 33; i++) scheduler.Tick(), whole.Update();
    EXPECT_EQ(whole.Value(), 0);  // 0.5, cut off
}

}  // namespace
}  // namespace pelmora
