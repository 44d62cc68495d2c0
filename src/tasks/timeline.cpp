#include "tasks/timeline.h"

#include <algorithm>

#include "tasks/task_helper.h"

namespace pelmora {

DateTime AnimationTimeline::Now() const {
    return Clock ? Clock() : Scheduler::Current().Now();
}

void AnimationTimeline::SetProgress(float linear) {
    const float progress = EasingFunction ? EasingFunction->Ease(linear) : linear;
    if (std::exchange(_progress, progress) != progress) _progressChanged.OnNext(progress);
}

void AnimationTimeline::Start() {
    if (RepeatCount < 1) throw std::out_of_range("RepeatCount");
    Stop();
    _disposed = _reverse = false;
    _cycle = 1;
    _played = {};
    Resume();
}

void AnimationTimeline::Stop() {
    if (_state == TimelineState::Stop) return;
    SetProgress(AutoReverse ? 0 : 1);
    _state = TimelineState::Stop;
    _disposed = true;
}

void AnimationTimeline::Resume() {
    _state = TimelineState::Playing;
    _lastUpdate = Now();
}

void AnimationTimeline::Update() {
    if (_state != TimelineState::Playing) return;
    if (IsActive && !IsActive()) return Stop();
    const DateTime now = Now();
    _played.Ticks += int64_t(float((now - std::exchange(_lastUpdate, now)).Ticks) * SpeedRatio);
    float progress = Duration.Ticks > 0 ? float(_played.Ticks) / float(Duration.Ticks) : 1;
    if (_reverse) progress = 2 - progress;
    progress = std::clamp(progress, 0.f, 1.f);
    if (AutoReverse && progress == 1) _reverse = !_reverse;
    SetProgress(progress);
    if (_played.Ticks < Duration.Ticks * (AutoReverse ? 2 : 1)) return;
    if (_cycle >= RepeatCount) return Stop();
    if (RepeatCount != kForever) ++_cycle;
    _played = {};
    _reverse = false;
}

Task<> StartAsync(std::shared_ptr<AnimationTimeline> timeline, std::function<void()> onProgress,
                  CancellationToken token) {
    token.ThrowIfCancellationRequested();
    const auto subscription = timeline->ProgressChanged().Subscribe([&](float) {
        if (onProgress && !token.IsCancellationRequested()) onProgress();
    });
    timeline->Start();
    co_await Run(timeline, token);
}

}  // namespace pelmora
