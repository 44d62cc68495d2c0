#include "dungeon/view/movements.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "engine/graphic.h"

namespace pelmora {

namespace {

constexpr float kTick = 1.f / kTicksPerSecond;

// Tells the share of the time that is over; the whole at the end.
Routine Over(float duration, std::function<void(float)> show) {
    for (float elapsed = 0; elapsed <= duration; elapsed += kTick) {
        show(elapsed / duration);
        co_await NextFrame();
    }
    show(1);
}

}  // namespace

Routine CAction::Run(float duration, std::function<void(float)> action) {
    for (float elapsed = 0; elapsed <= duration; elapsed += kTick) {
        action(elapsed);
        co_await NextFrame();
    }
}
Routine CAction::Ease(EaseType ease, float duration, float from, float to, std::function<void(float)> set) {
    return Over(duration, [=](float t) { set(UTween::Ease(ease, from, to, t)); });
}
Routine CAction::Lerp(float duration, float from, float to, std::function<void(float)> set) {
    return Over(duration, [=](float t) { set(engine::Lerp(from, to, t)); });
}
Routine CAction::Ease(EaseType ease, float duration, Vec3 from, Vec3 to, std::function<void(Vec3)> set) {
    return Over(duration, [=](float t) {
        set({UTween::Ease(ease, from.x, to.x, t), UTween::Ease(ease, from.y, to.y, t), t < 1 ? 0 : to.z});
    });
}
Routine CAction::Lerp(float duration, Vec3 from, Vec3 to, std::function<void(Vec3)> set) {
    return Over(duration, [=](float t) { set(pelmora::Lerp(from, to, t, t < 1 ? 0 : to.z)); });
}
Routine CAction::EaseFade(engine::SceneObject& picture, EaseType ease, float from, float to, float duration) {
    return Ease(ease, duration, from, to, [shown = engine::Handle(picture.GetComponent<engine::Renderer>())](float a) {
        if (shown) shown->Tint.a = a;
    });
}

Routine CAction::Move(CharacterBase& character, float duration, Vec3 dst) {
    co_await Over(duration, [&character, src = character.Position(), dst](float t) {
        character.SetPosition(pelmora::Lerp(src, dst, t, dst.z));
    });
}
Routine CAction::MoveWithEase(CharacterBase& character, float duration, Vec3 dst, EaseType ease) {
    co_await Run(duration, [&character, src = character.Position(), dst, ease, duration](float elapsed) {
        character.SetPosition({UTween::Ease(ease, src.x, dst.x, elapsed / duration),
                               UTween::Ease(ease, src.y, dst.y, elapsed / duration), dst.z});
    });
}
Routine CAction::MoveCharacterWithSyncCamera(CharacterBase& target, Loc from, Loc to, CancellationToken token) {
    constexpr float kSpeed = 290;  // units a second
    target.PlayWalk(from.Toward(to));
    const Vec3 src = from.ToPosition(), dst = to.ToPosition();
    const float z = target.Position().z;
    const float duration = std::max(std::abs(dst.x - src.x), std::abs(dst.y - src.y)) / kSpeed;
    for (float elapsed = 0; elapsed < duration && !token.IsCancellationRequested();) {
        elapsed += kTick;
        target.SetPosition(pelmora::Lerp(src, dst, elapsed / duration, z));
        if (auto* player = target.AsPlayer()) {
            player->SyncCameraPosition();
            UpdatePassageSpotlightPosition(player->Position(), player->Sys);
        }
        co_await NextFrame();
    }
    target.UpdateLoc(to);
    target.SetPosition(Vec3(Vec2(target.Position()), z));
}

Routine CAction::DeadEnemy(Enemy& enemy) {
    constexpr float kShakes[] = {1, 2, 0, -2, 0, 0.5f, 0, -0.5f, 0, 0.25f, 0};
    const Vec3 place = enemy.Loc().ToPosition();
    for (const float shake : kShakes) {
        enemy.SetPosition(place + Vec3(shake * Config::ActualMapChipSize / 18, 0));
        co_await Seconds(0.015f);
    }
    co_await Seconds(0.2f);
    co_await enemy.View().FadeAlpha(0.24f, 1, 0);
}

Routine CAction::QuakeScreen(float duration, MainSystem& sys) {
    constexpr float b = Config::ActualMapChipSize / 25;
    constexpr Vec2 kShakes[] = {{-b, b}, {b, -b}, {b, b}, {-b, -b}, {}, {}, {}};
    const auto camera = sys.Global.Camera;
    const Vec3 place = camera->LocalPosition();
    float elapsed = 0;
    for (std::size_t i = 0; elapsed < duration; i++, elapsed += kTick) {
        camera->SetLocalPosition(place + Vec3(kShakes[i % std::size(kShakes)]));
        co_await Seconds(0.016f);
    }
    camera->SetLocalPosition(place);
}

Routine CAction::Warp(CharacterBase& target) {
    co_await Run(0.5f, [&target, src = target.Position()](float elapsed) {
        target.SetPosition({src.x, UTween::Ease(EaseType::InCubic, src.y, src.y + Config::ViewHeight, elapsed * 2), 0});
    });
}

}  // namespace pelmora
