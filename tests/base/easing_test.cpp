#include "base/easing.h"

#include <gtest/gtest.h>

namespace pelmora {
namespace {

TEST(Easing, EveryCurveRunsFromZeroToOne) {
    for (int type = 1; type <= 12; type++)
        EasingFunction::VisitType(type, [&]<class Curve>(Curve*) {
            Curve curve;
            const float end = type == int(EasingFunctionType::ElasticEase) ? 0 : 1;
            if (type != int(EasingFunctionType::Steps)) {
                EXPECT_NEAR(curve.Ease(0), 0, 1e-6) << type;
            }
            EXPECT_NEAR(curve.Ease(1), end, 1e-6) << type;
            curve.Mode = EasingMode::EaseInOut;
            EXPECT_NEAR(curve.Ease(0.5f), end / 2, 1e-6) << type;
            curve.Mode = EasingMode(7);
            EXPECT_EQ(curve.Ease(0.3f), 0.3f);
        });
    Steps steps;
    steps.StepCount = 4;
    for (const auto& [t, level] : {std::pair(0.2f, 0.f), {0.3f, 1 / 3.f}, {0.5f, 2 / 3.f}, {0.75f, 1.f}, {1.f, 1.f}})
        EXPECT_NEAR(steps.Ease(t), level, 1e-6);
    EXPECT_NEAR(BackEase().Ease(0.53f), -0.38f, 0.01f);
}

}  // namespace
}  // namespace pelmora
