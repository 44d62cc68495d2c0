#include "spare/repeat_detector.h"

#include <algorithm>

namespace pelmora {

void RepeatDetector::SetRepeatDetectionSetting(std::optional<size_t> actionCount,
                                               std::optional<size_t> repeatCountThreshold) {
    _actionCount = actionCount;
    _repeatCountThreshold = repeatCountThreshold;
}

Subscription RepeatDetector::Follow(const engine::EventSystem& events) {
    return events.PointerReported().Subscribe(
        [this](engine::Vec2 at, bool pressed) { Add(at, pressed ? DetectionMode::Press : DetectionMode::Release); });
}

void RepeatDetector::Add(engine::Vec2 position, DetectionMode mode) {
    if (!(int32_t(mode) & int32_t(Mode))) return;
    _history.push_back(position);
    if (const auto pattern = GetRepeatPattern(); !pattern.empty()) _repeatDetected.OnNext(pattern);
    if (_history.size() > HistoryMax) Clear();
}

std::vector<engine::Vec2> RepeatDetector::GetRepeatPattern() const {
    const size_t length = _actionCount.value_or(0), threshold = _repeatCountThreshold.value_or(0);
    if (length <= 1 || threshold < 1 || _history.size() < 2 * length) return {};
    const std::vector<engine::Vec2> last(_history.end() - ptrdiff_t(length), _history.end());
    if (std::all_of(last.begin(), last.end(), [&](engine::Vec2 p) { return (p - last[0]).Length() < 1e-5f; }))
        return {};
    size_t matches = 0;
    // What comes directly before the last touches is part of the same repetition and doesn't count.
    for (auto start = _history.begin(); start < _history.end() - ptrdiff_t(2 * length); ++start)
        if (std::equal(last.begin(), last.end(), start) && ++matches >= threshold) return last;
    return {};
}

}  // namespace pelmora
