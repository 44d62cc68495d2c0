// Sizes, speeds and times of the dungeon screen. World units are those of the 720 x 1280 canvas.
#pragma once
#include <algorithm>

#include "dungeon/core/loc.h"
#include "engine/scene.h"

namespace pelmora {

enum class WalkingMode : int32_t { Walking = 0, Dash = 1, Stepping = 2 };

struct DebugConfig {  // only the debug menu changes it
    int32_t ViewCols = 8, CameraOffsetY = 70, SlowMotion = 100, WalkSpeedCorrection = 0;
    bool operator==(const DebugConfig&) const = default;
};

struct Config {
    static constexpr float WalkingDurationDefault = 0.19f, DashDurationDefault = 0.05f;       // seconds a step
    static constexpr float ItemThrowSpeed = 1500, ArrowShootSpeed = 1700, ShootSpeed = 1200;  // units a second
    static constexpr float SpotlightAlpha = 0.4f;
    static constexpr int ViewCols = 8, ViewRows = 15;
    static constexpr float ViewWidth = 720, ViewHeight = 1280;
    static constexpr float ActualMapChipSize = ViewWidth / ViewCols;
    static constexpr float MapChipPngSize = 40;  // sizes in rules and tables are told in these dots
    static constexpr float KinetraScale = ActualMapChipSize / MapChipPngSize;

    // Of one run: set before every step of the player; the steps of all others last as long.
    float WalkingDuration = WalkingDurationDefault;
    int32_t DamageMinCoefficient = 100, DamageMaxCoefficient = 100;  // percent, from the game's settings
    DebugConfig Debug;

    float GetWalkingDuration(WalkingMode mode) const {
        if (mode == WalkingMode::Stepping) return 0.095f;
        if (mode == WalkingMode::Dash) return DashDurationDefault;
        // At least a tick.
        return std::max(1.f / 60, WalkingDurationDefault + float(Debug.WalkSpeedCorrection) * 0.01f);
    }
    float GetCameraOffsetY() const { return Dot2Size(-float(Debug.CameraOffsetY)); }

    static constexpr float Dot2Size(float dots) { return ActualMapChipSize * dots / MapChipPngSize; }
    static constexpr Vec2 Dot2Size(Vec2 dots) { return {Dot2Size(dots.x), Dot2Size(dots.y)}; }
    static constexpr float StandOffsetY = ActualMapChipSize / 4;  // how far a figure is drawn above its cell's middle
};

// Where a run's figures and effects live in the scene, and what looks at them.
struct Global {
    engine::Handle<engine::SceneObject> KinetraView, Camera;
};

// 0 is nearest to the eye. Rows further south are nearer, and within a row the western columns.
namespace Depth {
constexpr float DeltaZ = 0.00008f, ThresholdZ = 0.00016f;  // a column; just before or behind a figure
constexpr float CalcZ(Loc loc) {
    return 1 - (float(loc.Row) * 0.008f - float(loc.Col) * DeltaZ);
}
// Of somebody between two cells: before the northern row and behind the southern one.
constexpr float GetMovingPositionZ(Loc src, Loc dst) {
    if (src.Row == dst.Row) return CalcZ(src);
    return CalcZ(src.Row < dst.Row ? src : dst) - ThresholdZ;
}
}  // namespace Depth

}  // namespace pelmora
