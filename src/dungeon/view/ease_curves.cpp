#include "dungeon/view/ease_curves.h"

#include <cmath>
#include <numbers>

namespace pelmora {

namespace {

// How each curve begins. The other halves are the same, seen from the end.
float In(int shape, float t, bool isHalf) {
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    switch (shape) {
        case 4:  // Sine
            return 1 - std::cos(t * kTurn / 4);
        case 5:  // Expo
            return t == 0 ? 0 : std::exp2(10 * (t - 1));
        case 6:  // Circ
            return 1 - std::sqrt(1 - t * t);
        case 7: {  // Elastic
            const float period = isHalf ? 0.45f : 0.3f;
            return t == 0 ? 0 : -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * kTurn / period);
        }
        case 8: {  // Back
            const float overshoot = isHalf ? 2.5949095f : 1.70158f;
            return t * t * ((overshoot + 1) * t - overshoot);
        }
        case 9: {  // Bounce
            constexpr struct {
                float until, middle, lift;
            } kLeaps[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {2.75f, 2.625f, 0.984375f}};
            const float left = (1 - t) * 2.75f;
            const auto* leap = kLeaps;
            while (left > leap->until) leap++;
            return 1 - (left - leap->middle) * (left - leap->middle) - leap->lift;
        }
        default:  // Quad, Cubic, Quart, Quint
            return std::pow(t, float(shape + 2));
    }
}

}  // namespace

float UTween::Ease(EaseType type, float begin, float end, float t) {
    if (t >= 1) return end;
    if (t <= 0 || begin == end) return begin;
    const int shape = int(type) / 3;
    float share;
    switch (int(type) % 3) {
        case 0:
            share = In(shape, t, false);
            break;
        case 1:
            share = 1 - In(shape, 1 - t, false);
            break;
        default:
            share = t < 0.5f ? In(shape, 2 * t, true) / 2 : 1 - In(shape, 2 - 2 * t, true) / 2;
    }
    return begin + (end - begin) * share;
}

}  // namespace pelmora
