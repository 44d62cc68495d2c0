#include "dungeon/core/loc.h"

#include "base/format.h"
#include "dungeon/core/config.h"

namespace pelmora {

Loc Loc::NearestLoc(std::span<const Loc> cells) const {
    return *std::min_element(cells.begin(), cells.end(),
                             [this](Loc a, Loc b) { return SquareDistance(a) < SquareDistance(b); });
}
Loc Loc::FarthestLoc(std::span<const Loc> cells) const {
    return *std::max_element(cells.begin(), cells.end(),
                             [this](Loc a, Loc b) { return SquareDistance(a) < SquareDistance(b); });
}

Vec3 Loc::ToPosition() const {
    return {Config::ActualMapChipSize * float(Col), -Config::ActualMapChipSize * float(Row), Depth::CalcZ(*this)};
}

std::string Loc::ToString() const {
    return Format("({0}, {1})", Row, Col);
}

}  // namespace pelmora
