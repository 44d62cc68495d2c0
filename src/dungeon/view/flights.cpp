#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/kinetra_object.h"
#include "dungeon/view/movements.h"
#include "engine/engine.h"

namespace pelmora {

const Flight kArrowFlight = {"Prefabs/Arrow/item_arrow_{0:D2}", Config::ArrowShootSpeed, ""};
const Flight kFireballFlight = {"Kinetra/effect_specials/Prefab/effect_fire", Config::ShootSpeed, "fireball"};
const Flight kIceballFlight = {"Kinetra/effect_specials/Prefab/effect_iceball"};

Routine CAction::Fly(const Flight& flight, Vec3 src, Vec3 dst, Dir dir, int32_t number, MainSystem& sys) {
    const auto path = Format(flight.Picture, number);
    const bool isStill = flight.Motion.empty();
    KinetraObject object(path, *sys.Global.KinetraView, src);
    auto& place = *object.GameObject();
    place.SetRotation((isStill ? 0.f : 180.f) - 45 * float(dir));  // what moves heads south
    if (isStill) {
        auto& picture = place.AddComponent<engine::SpriteRenderer>();
        picture.Picture = place.Engine().Assets().Sprite(path);
        picture.SortingLayer = "Sprites";
    } else {
        object.Play(flight.Motion, 0);
    }
    const float duration = (Vec2(dst) - Vec2(src)).Length() / flight.Speed;
    for (float elapsed = 0; elapsed < duration;) {
        elapsed += 1.f / kTicksPerSecond;
        object.SetPosition(pelmora::Lerp(src, dst, elapsed / duration, src.z));
        co_await NextFrame();
    }
}

}  // namespace pelmora
