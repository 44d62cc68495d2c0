// Curves that shape the progress of an animation, from 0 at its start to 1 at its end. ElasticEase ends at 0 again.
#pragma once
#include "base/record.h"

namespace pelmora {

enum class EasingMode : int32_t { EaseIn = 0, EaseOut = 1, EaseInOut = 2 };
enum class EasingFunctionType : int32_t {
    BackEase = 1,
    BounceEase = 2,
    CircleEase = 3,
    ElasticEase = 4,
    ExponentialEase = 5,
    PowerEase = 6,
    QuadraticEase = 7,
    CubicEase = 8,
    QuarticEase = 9,
    QuinticEase = 10,
    SineEase = 11,
    Steps = 12
};

struct EasingFunction
    : Family<EasingFunctionType, struct BackEase, struct BounceEase, struct CircleEase, struct ElasticEase,
             struct ExponentialEase, struct PowerEase, struct QuadraticEase, struct CubicEase, struct QuarticEase,
             struct QuinticEase, struct SineEase, struct Steps> {
    EasingMode Mode = EasingMode::EaseIn;
    FIELDS(Mode)

    float Ease(float progress) const;
    virtual float Function(float t) const = 0;  // the curve as EaseIn shows it
};

struct BackEase : MemberOf<EasingFunction, EasingFunctionType::BackEase> {
    float Amplitude = 1;  // how far it draws back
    FIELDS(Amplitude)
    float Function(float t) const override;
};
struct BounceEase : MemberOf<EasingFunction, EasingFunctionType::BounceEase> {
    float Function(float t) const override;
};
struct CircleEase : MemberOf<EasingFunction, EasingFunctionType::CircleEase> {
    float Function(float t) const override;
};
struct ElasticEase : MemberOf<EasingFunction, EasingFunctionType::ElasticEase> {
    float Function(float t) const override;
};
struct ExponentialEase : MemberOf<EasingFunction, EasingFunctionType::ExponentialEase> {
    float Exponent = 2;
    FIELDS(Exponent)
    float Function(float t) const override;
};
struct PowerEase : MemberOf<EasingFunction, EasingFunctionType::PowerEase> {
    double Power = 2;
    FIELDS(Power)
    float Function(float t) const override;
};
struct QuadraticEase : MemberOf<EasingFunction, EasingFunctionType::QuadraticEase> {
    float Function(float t) const override { return t * t; }
};
struct CubicEase : MemberOf<EasingFunction, EasingFunctionType::CubicEase> {
    float Function(float t) const override { return t * t * t; }
};
struct QuarticEase : MemberOf<EasingFunction, EasingFunctionType::QuarticEase> {
    float Function(float t) const override { return t * t * t * t; }
};
struct QuinticEase : MemberOf<EasingFunction, EasingFunctionType::QuinticEase> {
    float Function(float t) const override { return t * t * t * t * t; }
};
struct SineEase : MemberOf<EasingFunction, EasingFunctionType::SineEase> {
    float Function(float t) const override;
};
struct Steps : MemberOf<EasingFunction, EasingFunctionType::Steps> {
    int32_t StepCount = 1;  // levels, the first and the last included
    FIELDS(StepCount)
    float Function(float t) const override;
};

// Easing<SineEase>(EasingMode::EaseOut)
template <class Curve>
std::shared_ptr<const EasingFunction> Easing(EasingMode mode) {
    auto curve = std::make_shared<Curve>();
    curve->Mode = mode;
    return curve;
}

}  // namespace pelmora
