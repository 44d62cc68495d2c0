// Animations: a progress from 0 to 1 over some time, shaped by a curve, and values that follow it.
//     const auto fade = std::make_shared<FloatAnimation>(0.f, 1.f, TimeSpan::FromSeconds(0.3));
//     fade->EasingFunction = Easing<SineEase>(EasingMode::EaseOut);
//     co_await StartAsync(fade, [&] { group.Alpha = fade->Value(); }, token);
#pragma once
#include <climits>
#include <functional>
#include <memory>

#include "base/date_time.h"
#include "base/easing.h"
#include "tasks/task.h"
#include "tasks/updatable.h"

namespace pelmora {

class AnimationTimeline : public IUpdatable {
public:
    enum class TimelineState { Stop, Playing, Pause };
    static constexpr int kForever = INT_MAX;

    AnimationTimeline() = default;
    explicit AnimationTimeline(TimeSpan duration) : Duration(duration) {}

    TimeSpan Duration;
    int RepeatCount = 1;       // cycles in all; fewer than one are refused at the start
    bool AutoReverse = false;  // a cycle goes there and back
    float SpeedRatio = 1;
    std::shared_ptr<const pelmora::EasingFunction> EasingFunction;  // none: linear
    std::function<bool()> IsActive;                                 // no longer: it stops
    std::function<DateTime()> Clock;                                // none: the scheduler's

    float Progress() const { return _progress; }
    const Subject<float>& ProgressChanged() const { return _progressChanged; }
    TimelineState State() const { return _state; }

    void Start();  // again from the beginning when it runs
    void Stop();   // jumps to the end
    void Pause() { _state = TimelineState::Pause; }
    void Resume();
    void Update() override;
    bool IsDisposed() const override { return _disposed; }
    void Dispose() override { Stop(); }

private:
    DateTime Now() const;
    void SetProgress(float linear);
    float _progress = 0;
    TimelineState _state = TimelineState::Stop;
    bool _disposed = false, _reverse = false;
    int _cycle = 1;
    TimeSpan _played;  // of the current cycle
    DateTime _lastUpdate;
    Subject<float> _progressChanged;
};

template <class T>
class Animation : public AnimationTimeline {
public:
    Animation() = default;
    Animation(T from, T to, TimeSpan duration) : AnimationTimeline(duration), From(from), To(to) {}
    T From{}, To{};
    T Value() const {
        if constexpr (std::is_integral_v<T>) return T(Progress() * float(To - From) + float(From));
        return From + (To - From) * Progress();
    }
};
using FloatAnimation = Animation<float>;
using DoubleAnimation = Animation<double>;
using IntegerAnimation = Animation<int32_t>;

// Runs it to its end. A token that is cancelled meanwhile stops it, and the task succeeds all the same.
Task<> StartAsync(std::shared_ptr<AnimationTimeline> timeline, std::function<void()> onProgress,
                  CancellationToken token = {});
inline Task<> StartAsync(std::shared_ptr<AnimationTimeline> timeline, CancellationToken token = {}) {
    return StartAsync(std::move(timeline), nullptr, std::move(token));
}

}  // namespace pelmora
