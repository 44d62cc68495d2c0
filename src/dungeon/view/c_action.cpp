#include "dungeon/view/c_action.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/core/main_system.h"

namespace pelmora {

namespace {
constexpr float kTick = 1.f / kTicksPerSecond;
}

Routine CAction::Move(CharacterBase& character, float duration, Vec3 dst) {
    const Vec3 src = character.Position();
    for (float elapsed = 0; elapsed <= duration; elapsed += kTick) {
        const float t = elapsed / duration;
        character.SetPosition({src.x + (dst.x - src.x) * t, src.y + (dst.y - src.y) * t, dst.z});
        co_await NextFrame();
    }
    character.SetPosition(dst);
}
Routine CAction::MoveWithEase(CharacterBase& character, float duration, Vec3 dst, EaseType ease) {
    const Vec3 src = character.Position();
    for (float elapsed = 0; elapsed <= duration; elapsed += kTick) {
        const float t = elapsed / duration;
        character.SetPosition({UTween::Ease(ease, src.x, dst.x, t), UTween::Ease(ease, src.y, dst.y, t), dst.z});
        co_await NextFrame();
    }
}
Routine CAction::Ease(EaseType ease, float duration, float from, float to, std::function<void(float)> set) {
    for (float elapsed = 0; elapsed <= duration; elapsed += kTick) {
        set(UTween::Ease(ease, from, to, elapsed / duration));
        co_await NextFrame();
    }
    set(to);
}

Routine CAction::DeadEnemy(Enemy& enemy) {
    constexpr float kShakes[] = {1, 2, 0, -2, 0, 0.5f, 0, -0.5f, 0, 0.25f, 0};
    const Vec3 place = enemy.Loc().ToPosition();
    for (const float shake : kShakes) {
        enemy.SetPosition(place + Vec3(shake * Config::ActualMapChipSize / 18, 0));
        co_await Seconds(0.015f);
    }
    co_await Seconds(0.2f);
    for (float elapsed = 0; elapsed <= 0.24f; elapsed += kTick) {
        enemy.View().SetAlpha(1 - elapsed / 0.24f);
        co_await NextFrame();
    }
    enemy.View().SetAlpha(0);
}
Routine CAction::QuakeScreen(float, MainSystem&) {
    return {};
}
Routine CAction::Warp(CharacterBase&) {
    return {};
}

}  // namespace pelmora
