#include "tasks/task_helper.h"

namespace pelmora {

namespace {

// Ends when its token is cancelled or its test says yes; a test that throws fails the task.
class Wait final : public IUpdatable {
public:
    Wait(std::function<bool()> test, CancellationToken token) : _test(std::move(test)), _token(std::move(token)) {}
    void Update() override {
        try {
            if (!_token.IsCancellationRequested() && !_test()) return;
            _over = true;
            _end.TrySetResult();
        } catch (...) {
            _over = true;
            _end.TrySetException(std::current_exception());
        }
    }
    bool IsDisposed() const override { return _over; }
    void Dispose() override { _over = true; }
    pelmora::Task<> Task() const { return _end.Task(); }

private:
    std::function<bool()> _test;
    CancellationToken _token;
    TaskSource<> _end;
    bool _over = false;
};

}  // namespace

Task<> WaitUntil(std::function<bool()> test, CancellationToken token) {
    const auto wait = std::make_shared<Wait>(std::move(test), std::move(token));
    if (!Scheduler::Current().IsDestroyed()) Scheduler::Current().Updatables().Add(wait);
    return wait->Task();
}

Task<> DelayFrame(int frames, CancellationToken token) {
    token.ThrowIfCancellationRequested();
    co_await WaitUntil([frames]() mutable { return frames-- == 0; }, token);
}

Task<> Delay(TimeSpan span, CancellationToken token) {
    if (span <= TimeSpan{}) co_return;
    const auto& scheduler = Scheduler::Current();
    co_await WaitUntil([&scheduler, end = scheduler.Now() + span] { return scheduler.Now() > end; }, token);
    token.ThrowIfCancellationRequested();
}

Task<> Run(std::shared_ptr<IUpdatable> updatable, CancellationToken token) {
    token.ThrowIfCancellationRequested();
    // The wait doesn't get the token: a cancelled one is advanced once more and then disposed.
    co_await WaitUntil([updatable, token] {
        if (!updatable->IsDisposed()) updatable->Update();
        if (token.IsCancellationRequested()) updatable->Dispose();
        return updatable->IsDisposed();
    });
}

Task<> StartCoroutine(Routine routine, CancellationToken token) {
    if (Scheduler::Current().IsDestroyed()) return TaskSource<>().Task();  // cancelled
    return Scheduler::Current().Routines().Start(std::move(routine), std::move(token));
}

void Post(std::function<void()> action) {
    Scheduler::Current().Queue().Post(std::move(action));
}

}  // namespace pelmora
