#include "dungeon/view/u_tween.h"

#include <algorithm>
#include <cmath>

namespace pelmora {

float UTween::Ease(EaseType type, float begin, float end, float t) {
    t = std::clamp(t, 0.f, 1.f);
    if (type == EaseType::OutExpo) t = t == 1 ? 1 : 1 - std::pow(2.f, -10 * t);
    return begin + (end - begin) * t;
}

}  // namespace pelmora
