#pragma once
#include <cstdint>

namespace pelmora {

enum class EaseType : int32_t {
    // clang-format off
    InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint,
    InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic,
    InBack, OutBack, InOutBack, InBounce, OutBounce, InOutBounce
    // clang-format on
};

namespace UTween {
float Ease(EaseType type, float begin, float end, float t);  // t from 0 to 1
}

}  // namespace pelmora
