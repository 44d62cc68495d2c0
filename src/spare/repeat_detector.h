#pragma once
#include <optional>
#include <vector>

#include "engine/events.h"

namespace pelmora {

// Finds out when the player touches the same few places again and again.
class RepeatDetector {
public:
    enum class DetectionMode : int32_t { None = 0, Press = 1, Release = 2, Both = 3 };
    DetectionMode Mode = DetectionMode::Press;
    size_t HistoryMax = 30;

    // How many touches make a pattern, and how often it must have come before.
    void SetRepeatDetectionSetting(std::optional<size_t> actionCount, std::optional<size_t> repeatCountThreshold);
    const Subject<const std::vector<engine::Vec2>&>& RepeatDetected() const { return _repeatDetected; }
    const std::vector<engine::Vec2>& History() const { return _history; }
    void Clear() { _history.clear(); }
    void Add(engine::Vec2 position, DetectionMode mode);
    // Takes part in everything that the pointer does.
    Subscription Follow(const engine::EventSystem& events);

private:
    std::vector<engine::Vec2> GetRepeatPattern() const;  // empty: none
    std::vector<engine::Vec2> _history;
    Subject<const std::vector<engine::Vec2>&> _repeatDetected;
    std::optional<size_t> _actionCount, _repeatCountThreshold;
};

}  // namespace pelmora
