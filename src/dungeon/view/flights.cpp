#include "dungeon/core/main_system.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/kinetra_object.h"

namespace pelmora {

const Flight kArrowFlight = {"Prefabs/Arrow/item_arrow_{0:D2}", Config::ArrowShootSpeed, true, 0.5f};
const Flight kFireballFlight = {"Kinetra/effect_specials/Prefab/effect_fire"};
const Flight kIceballFlight = {"Kinetra/effect_specials/Prefab/effect_iceball"};

Routine CAction::Fly(const Flight& flight, Vec3 src, Vec3 dst, Dir dir, int32_t number, MainSystem& sys) {
    KinetraObject object(Format(flight.Picture, number), *sys.Global.KinetraView, src);
    object.GameObject()->SetLocalScale({flight.Scale, flight.Scale});
    if (flight.IsTurned) object.GameObject()->SetRotation(float((12 - int(dir)) % 8) * 45);
    const float duration = (Vec2(dst) - Vec2(src)).Length() / flight.Speed;
    for (float elapsed = 0; elapsed < duration;) {
        elapsed += 1.f / kTicksPerSecond;
        const float t = std::min(1.f, elapsed / duration);
        object.SetPosition({src.x + (dst.x - src.x) * t, src.y + (dst.y - src.y) * t, src.z});
        co_await NextFrame();
    }
}

}  // namespace pelmora
