#include "base/easing.h"

#include <cmath>
#include <numbers>

namespace pelmora {

using std::numbers::pi;

float EasingFunction::Ease(float p) const {
    switch (Mode) {
        case EasingMode::EaseIn:
            return Function(p);
        case EasingMode::EaseOut:
            return 1 - Function(1 - p);
        case EasingMode::EaseInOut:
            return p <= 0.5f ? Function(2 * p) * 0.5f : (2 - Function(2 * (1 - p))) * 0.5f;
    }
    return p;
}

float BackEase::Function(float t) const {
    return float(t * t * t - Amplitude * t * std::sin(t * pi));
}

float BounceEase::Function(float t) const {
    const auto arc = [t](float middle, float height) { return 7.5625f * (t - middle) * (t - middle) + height; };
    if (t < 0.363636f) return arc(0, 0);
    if (t < 0.727272f) return arc(0.545454f, 0.75f);
    if (t < 0.90909f) return arc(0.818181f, 0.9375f);
    return arc(0.9545454f, 0.984375f);
}

float CircleEase::Function(float t) const {
    return float(1 - std::sqrt(double(1 - t * t)));
}

float ElasticEase::Function(float t) const {
    if (t == 0 || t == 1) return 0;
    return float(std::pow(2.0, double(-10 * t)) * std::sin(t * (2 * pi) / double(0.3f)));
}

float ExponentialEase::Function(float t) const {
    if (Exponent == 0) return t;  // what the curve tends to
    return float((std::exp(double(Exponent * t)) - 1) / (std::exp(double(Exponent)) - 1));
}

float PowerEase::Function(float t) const {
    return float(std::pow(double(t), Power));
}

float SineEase::Function(float t) const {
    return float(1 - std::sin(double(1 - t) * pi * 0.5));
}

float Steps::Function(float t) const {
    if (StepCount <= 1) return 1;
    const auto n = float(StepCount);
    return std::min(1.f, 1 / (n - 1) * std::trunc(t / (1 / n)));
}

}  // namespace pelmora
