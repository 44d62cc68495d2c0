#include "drama/view_models.h"

#include <cmath>
#include <numbers>

namespace pelmora::drama {

Quaternion Quaternion::Turn(double degrees, double axisX, double axisY, double axisZ) {
    const double half = degrees * std::numbers::pi / 180 * 0.5, s = std::sin(half);
    return {s * axisX, s * axisY, s * axisZ, std::cos(half)};
}

Quaternion Quaternion::Lerp(const Quaternion& to, double progress) const {
    const double near = X * to.X + Y * to.Y + Z * to.Z + W * to.W < 0 ? -progress : progress, far = 1 - progress;
    const Quaternion q{far * X + near * to.X, far * Y + near * to.Y, far * Z + near * to.Z, far * W + near * to.W};
    const double length = std::sqrt(q.X * q.X + q.Y * q.Y + q.Z * q.Z + q.W * q.W);
    return {q.X / length, q.Y / length, q.Z / length, q.W / length};
}

float Quaternion::Degrees() const {
    return float(2 * std::atan2(Z, W) * 180 / std::numbers::pi);
}

// The part of the rotation that tilts out of the screen, as a scale.
Vec2 Quaternion::Mirror() const {
    const double length = std::hypot(Z, W), z = length > 0 ? Z / length : 0, w = length > 0 ? W / length : 1;
    const double x = X * w - Y * z, y = X * z + Y * w;
    return {float(1 - 2 * y * y), float(1 - 2 * x * x)};
}

}  // namespace pelmora::drama
