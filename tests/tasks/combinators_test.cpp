#include "tasks/combinators.h"

#include <gtest/gtest.h>

#include "spare/streams.h"
#include "tasks/async_handler_list.h"
#include "tasks/bindable.h"
#include "tasks/channel.h"
#include "tasks/errors.h"
#include "tasks/state_machine.h"
#include "tasks/task_helper.h"

namespace pelmora {
namespace {

struct Combinators : testing::Test {
    Combinators() {
        errors = scheduler.UnhandledException().Subscribe([this](const auto&) { ++reports; });
    }
    Scheduler scheduler;
    int reports = 0;
    Subscription errors;
};

std::exception_ptr Error() {
    return std::make_exception_ptr(std::runtime_error("x"));
}

TEST_F(Combinators, HandlersRunByTheOutcome) {
    // What runs after a task that completes, fails, is cancelled.
    for (const auto status : {TaskStatus::Completed, TaskStatus::Faulted, TaskStatus::Cancelled}) {
        TaskSource<int> source;
        std::string log;
        const auto success =
            OnSuccess(source.Task(), [&](int i) { return log += "success " + std::to_string(i) + " ", i * 2; });
        const auto then = Then(source.Task(), [&](const Task<int>&) -> Task<> {
            log += "then ";
            co_return;
        });
        const auto cancelled = NoThrowOnCancel(source.Task());
        success.FireAndForget();
        if (status == TaskStatus::Completed) source.TrySetResult(3);
        if (status == TaskStatus::Faulted) source.TrySetException(Error());
        if (status == TaskStatus::Cancelled) source.TrySetCanceled();
        EXPECT_EQ(log, status == TaskStatus::Completed ? "success 3 then " : "then ");
        EXPECT_EQ(success.Status(), status);
        EXPECT_EQ(then.Status(), TaskStatus::Completed);
        EXPECT_EQ(cancelled.IsFaulted(), status == TaskStatus::Faulted);
    }
    EXPECT_EQ(reports, 1);  // the failure, once; the cancellation never
}

TEST_F(Combinators, TheFirstOfSeveralCancelsTheOthers) {
    CancellationTokenSource source;
    std::vector<TaskSource<int>> triggers(3);
    std::vector<AsyncFunc<int>> functions;
    std::vector<Subscription> registrations;
    for (auto& t : triggers)
        functions.push_back(
            [&](CancellationToken token) { return registrations.push_back(Register(token, t)), t.Task(); });
    const auto first = First(source, functions);
    triggers[1].TrySetResult(5);
    EXPECT_EQ(first.Result(), 5);
    EXPECT_TRUE(triggers[0].Task().IsCanceled() && triggers[2].Task().IsCanceled());
    const auto all = WhenAll({CompletedTask(), TaskSource<>().Task()});
    EXPECT_TRUE(all.IsCanceled());
}

TEST_F(Combinators, StreamsGiveTheirNextElement) {
    auto stream = std::make_unique<Subject<const std::string&>>();
    CancellationTokenSource source;
    const auto first = ToFirstTask(*stream), cancelled = ToFirstTask(*stream, source.Token());
    source.Cancel();
    stream->OnNext("a");
    stream->OnNext("b");
    EXPECT_EQ(first.Result(), "a");
    EXPECT_TRUE(cancelled.IsCanceled());
    EXPECT_FALSE(stream->HasObservers());
    const CancellationTokenSource page;
    const auto orphan = ToFirstTask(*stream), another = ToFirstTask(*stream, page.Token());
    stream = nullptr;
    EXPECT_TRUE(orphan.IsCanceled());
    EXPECT_FALSE(another.IsCompleted());  // a page's state lasts as long as its token
}

TEST_F(Combinators, StreamsTellInTheEndWhatTheySaidLast) {
    auto stream = std::make_unique<Subject<int>>();
    CancellationTokenSource source;
    const auto last = ToTask(*stream), cancelled = ToTask(*stream, source.Token());
    for (const int i : {1, 2}) stream->OnNext(i);
    source.Cancel();
    EXPECT_TRUE(cancelled.IsCanceled());
    EXPECT_FALSE(last.IsCompleted());
    stream = nullptr;
    EXPECT_EQ(last.Result(), 2);
}

TEST_F(Combinators, WhatIsKeptForATaskIsGoneWhenItsWaitersGoOn) {
    TaskSource<int> source;
    std::string log;
    const auto kept = DisposeOn(Subscription([&] { log += "disposed "; }), source.Task());
    kept.OnEnd([&] { log += "ended"; });
    EXPECT_EQ(log, "");
    source.TrySetResult(3);
    EXPECT_EQ(log, "disposed ended");
    EXPECT_EQ(kept.Result(), 3);
}

TEST_F(Combinators, AFailingReportDoesNotReachWhoEndedTheTask) {
    const auto broken = scheduler.UnhandledException().Subscribe([](const auto&) { throw std::logic_error("x"); });
    TaskSource<> source;
    source.Task().FireAndForget();
    EXPECT_TRUE(source.TrySetException(Error()));
    EXPECT_EQ(reports, 1);
}

TEST_F(Combinators, CancellationGoesOneWayAndReachesEverybody) {
    CancellationTokenSource page, view;
    CancellationTokenSource child(page.Token()), either(page.Token(), view.Token());
    child.Cancel();
    EXPECT_FALSE(page.IsCancellationRequested());
    int called = 0;
    const auto a = page.Token().Register([&] {
        called++;
        throw std::runtime_error("x");
    });
    const auto b = page.Token().Register([&] { called++; });
    EXPECT_THROW(page.Cancel(), std::runtime_error);
    EXPECT_EQ(called, 2);
    EXPECT_TRUE(either.IsCancellationRequested());
    EXPECT_FALSE(CancellationTokenSource(CancellationToken()).IsCancellationRequested());
}

TEST_F(Combinators, ChannelsAnswerThroughTheLatestHandler) {
    Channel<int, int> channel;
    const auto answer = [](int factor) {
        return [factor](int m, CancellationToken) { return FromResult(m * factor); };
    };
    EXPECT_EQ(channel.Receive(4).Result(), 0);
    auto older = channel.SetHandler(answer(2));
    const auto newer = channel.SetHandler(answer(3));
    older.Dispose();  // must not silence the newer one
    EXPECT_EQ(channel.Receive(4).Result(), 12);
    const auto outliving = Channel<int, int>().SetHandler(answer(5));
}

TEST_F(Combinators, EventsWaitForTheirHandlersInTurn) {
    AsyncHandlerList<int> event;
    std::string log;
    TaskSource<> fade;
    const auto a = event.Subscribe([&](int) { return log += "a", fade.Task(); });
    const auto b = event.Subscribe([&](int) { return log += "b", CompletedTask(); });
    const auto raised = event.InvokeAsync(1);
    EXPECT_EQ(log, "a");
    fade.TrySetResult();
    EXPECT_EQ(log, "ab");
    EXPECT_TRUE(raised.IsCompleted());
}

TEST_F(Combinators, StateMachineFollowsItsKeys) {
    StateMachine machine;
    std::string log;
    std::vector<TransitionKey> keys{4, TransitionKey::None(), 7, TransitionKey::PageBack(), {"Dungeon", 5}};
    size_t next = 0;
    const auto s = machine.StateChanged().Subscribe([&](const std::vector<int>& states) {
        for (const int state : states) log += std::to_string(state);
        log += " ";
    });
    for (const int state : {1, 4, 7}) machine.Add(state, [&](CancellationToken) { return FromResult(keys[next++]); });
    const auto run = machine.RunAsync({});
    for (int i = 0; i < 9; i++) scheduler.Tick();
    ASSERT_TRUE(run.IsCompleted());
    EXPECT_EQ(log, "1 14 147 14 ");
    EXPECT_EQ(run.Result()->Key, "Dungeon");
    EXPECT_EQ(std::any_cast<int>(run.Result()->ViewModel), 5);

    // A saved history resumes in its last state; a cancelled run ends without waiting for the page.
    StateMachine resumed;
    CancellationTokenSource source;
    TaskSource<TransitionKey> never;
    for (const int state : {1, 4}) resumed.Add(state, [&](CancellationToken) { return never.Task(); });
    const auto waiting = resumed.RunAsync(source.Token(), {1, 4});
    EXPECT_EQ(resumed.CurrentState(), 4);
    source.Cancel();
    EXPECT_FALSE(waiting.Result());
}

TEST_F(Combinators, TransitionsAreChosenByTheFirstTrigger) {
    Subject<> back;
    Subject<int> chosen;
    std::string log;
    Transition transition;
    transition.Item(
        [&](CancellationToken t) {
            return Then(ToFirstTask(back, t), [&](const Task<>& b) {
                if (b.IsCanceled()) log += "cancelled ";
                b.Result();
            });
        },
        [] { return 1; });
    transition.Item([&](CancellationToken t) { return ToFirstTask(chosen, t); },
                    [&](int i) { return log += "result ", TransitionKey(i); });
    const auto key = transition.Transit({});
    chosen.OnNext(9);
    EXPECT_TRUE(key.IsCompleted());
    EXPECT_EQ(log, "cancelled result ");
}

TEST_F(Combinators, ModelsLiveWhileTheyAreShown) {
    struct Model : DisposeOnDetachingBindableBase {
        void SetHp(int hp) { SetProperty(_hp, hp, "Hp"); }
        int _hp = 0;
    } model;
    int changes = 0, updates = 0;
    const auto s = model.PropertyChanged().Subscribe([&](std::string_view name) { changes += name == "Hp"; });
    model.SetHp(0);
    model.SetHp(5);
    EXPECT_EQ(changes, 1);
    model.OnAttaching();
    model.OnAttaching();
    model.AddIntervalUpdate([&] { updates++; }, TimeSpan::FromSeconds(0.01));
    model.OnDetaching();
    scheduler.Tick();
    EXPECT_EQ(updates, 2);
    model.OnDetaching();
    scheduler.Tick();
    EXPECT_EQ(updates, 2);
    EXPECT_TRUE(model.CancelOnLastDetaching().IsCancellationRequested());
    try {
        model.OnDetaching();
        ADD_FAILURE();
    } catch (const std::logic_error& e) {
        EXPECT_STREQ(e.what(), "too many OnDetaching call Model");
    }

    RangeObservableCollection<int> list;
    std::string log;
    const auto c = list.CollectionChanged().Subscribe([&](const auto& change) {
        log +=
            "+-=*"[int(change.What)] + std::to_string(change.Index) + ":" + std::to_string(change.Items.size()) + " ";
    });
    list.AddRange({1, 2, 3});
    list.Remove(2);
    list.Remove(9);
    list.Replace(1, 4);
    list.RemoveAll();
    EXPECT_EQ(log, "+0:3 -1:1 =1:1 -0:2 ");
}

TEST_F(Combinators, ErrorsSayWhetherToTryAgain) {
    const std::pair<std::exception_ptr, bool> cases[] = {
        {nullptr, false},
        {std::make_exception_ptr(TimeoutException("x")), true},
        {std::make_exception_ptr(HttpClientException("x", "u", HttpClientExceptionType::Others, true)), true},
        {std::make_exception_ptr(ApplicationException(ApplicationErrorType::Retry, "x")), true},
        {std::make_exception_ptr(ApplicationException(ApplicationErrorType::Quit, "x")), false},
        {Error(), false}};
    for (const auto& [error, again] : cases) EXPECT_EQ(IsTimeout(error), again);
    EXPECT_EQ(ToStringRecursive(cases[2].first), "url: u\nx\n");
    EXPECT_EQ(ToStringRecursive(cases[4].first), "x\nQuit\n");
    AdaptiveInterval timeout(TimeSpan::FromSeconds(5), TimeSpan::FromSeconds(10), TimeSpan::FromSeconds(12));
    timeout.Increment();
    EXPECT_EQ(timeout.Current(), TimeSpan::FromSeconds(12));
}

TEST_F(Combinators, ThenWithTaskReportsTheFailureBeforeItsHandlerRuns) {
    TaskSource<> source;
    const auto then = ThenWithTask(source.Task(), [&](const Task<>&) { return FromResult(reports); });
    source.TrySetException(Error());
    EXPECT_EQ(then.Result(), 1);
}

TEST_F(Combinators, SubscriptionsCanBeThrottledAndEndWithAToken) {
    const Subject<int> stream;
    CancellationTokenSource source;
    std::vector<int> passed;
    SubscribeUntil(stream, source.Token(), ThrottleOnSameFrame([&](int i) { passed.push_back(i); }));
    for (const int i : {1, 3}) {
        stream.OnNext(i);
        stream.OnNext(i + 1);
        scheduler.Tick();
    }
    EXPECT_EQ(passed, (std::vector{1, 3}));
    source.Cancel();
    SubscribeUntil(stream, source.Token(), [](int) {});
    EXPECT_FALSE(stream.HasObservers());
}

TEST_F(Combinators, ChannelsCountMessagesAndWaitForAfterHandle) {
    Channel<int, int> channel;
    const auto handler = channel.SetHandler([](int i, CancellationToken) -> Task<int> {
        if (i < 0) throw std::runtime_error("x");
        co_return i * 2;
    });
    TaskSource<> gate;
    std::vector<int> seen;
    channel.AfterHandle = [&](int, int response, CancellationToken) { return seen.push_back(response), gate.Task(); };
    EXPECT_TRUE(channel.Receive(-1).IsFaulted());
    const auto answer = channel.Receive(4);
    EXPECT_FALSE(answer.IsCompleted());
    gate.TrySetResult();
    EXPECT_EQ(answer.Result(), 8);
    EXPECT_EQ(seen, std::vector{8});
    EXPECT_EQ(channel.SequenceNumber(), 2);
}

}  // namespace
}  // namespace pelmora
