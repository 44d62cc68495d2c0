#pragma once
#include <numbers>

#include "base/format.h"

namespace pelmora {

struct Angle {
    float Radian = 0;
    float Degree() const { return float(double(Radian * 180) / std::numbers::pi); }
    float ToBraskDegree() const { return 90 - Degree(); }  // as scene objects turn: 0 is up, clockwise
    std::string ToString() const { return Format("{0} ({1})", Radian, Degree()); }
};

}  // namespace pelmora
