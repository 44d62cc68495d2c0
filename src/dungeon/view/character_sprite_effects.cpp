// Tints and short animations of one figure. A tint stays until ReleaseColorBlendOverwrite.
#include <cmath>

#include "dungeon/core/run/main_system.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/character_sprite.h"
#include "dungeon/view/character_status_view.h"
#include "dungeon/view/movements.h"
#include "storage/sound_effects.h"

namespace pelmora {

using engine::Color;

void CharacterSprite::Blend(Color color) {
    if (auto* root = Root()) root->Blend(color);
}
void CharacterSprite::ReleaseColorBlendOverwrite() {
    Blend({1, 1, 1, 0});
}

Routine CharacterSprite::FadeAlpha(float duration, float from, float to) {
    return CAction::Lerp(duration, from, to, [this](float alpha) { SetAlpha(alpha); });
}
Routine CharacterSprite::FadeAlpha(EaseType ease, float duration, float from, float to) {
    return CAction::Ease(ease, duration, from, to, [this](float alpha) { SetAlpha(alpha); });
}
Routine CharacterSprite::Fade(float duration, Color color, float from, float to) {
    return CAction::Lerp(duration, from, to, [this, color](float alpha) { Blend(color.WithAlpha(alpha)); });
}
Routine CharacterSprite::FadeEase(EaseType ease, float duration, Color color, float from, float to) {
    return CAction::Ease(ease, duration, from, to, [this, color](float alpha) { Blend(color.WithAlpha(alpha)); });
}
Routine CharacterSprite::FadeWhite(float duration, float from, float to) {
    return Fade(duration, Color(), from, to);
}

// Pulses; once it was clearly seen it never vanishes again.
Routine CharacterSprite::Morph() {
    constexpr float kLeast = 0.26f;
    bool isSeen = false;
    for (int step = 0;; step++) {
        isSeen = isSeen || _morphAlpha > kLeast;
        _morphAlpha = std::max(isSeen ? kLeast : 0, std::abs(std::sin(float(step) / _morphSpeed)) * 0.66f);
        Blend(Color::Hex(0x651227, _morphAlpha));
        co_await NextFrame();
    }
}

Routine CharacterSprite::DevilAppear() {
    Blend(Color::Hex(0xaa74df));
    co_await FadeAlpha(0.8f, 0, 1);
    co_await Seconds(1.3f);
    co_await FadeWhite(2, 1, 0);
}

namespace {
Routine PlayBeside(const CharacterSprite& sprite, std::string_view effect, float depth) {
    KinetraObject object(BundlePath::GetEffect(effect), *sprite.GameObject()->Parent(),
                         Vec3(Vec2(sprite.Position()), depth));
    object.Play("play");
    co_await object.WaitAnimation();
}
}  // namespace

Routine CharacterSprite::EffectEscapeSub() {
    constexpr float kHalf = 0.1667f;
    const Color sky = Color::Hex(0x80c4ff);
    co_await CAction::Run(kHalf, [=, this](float elapsed) { Blend(sky.WithAlpha(elapsed / kHalf * sky.g)); });
    co_await CAction::Run(kHalf, [=, this](float elapsed) {
        const Color color = sky + (Color() - sky) * (elapsed / kHalf);
        Blend(color.WithAlpha(color.g));
    });
    SetAlpha(0);
}
Routine CharacterSprite::EffectExit() {
    _statusView->Clear();
    BringToFront();
    co_await Parallel(EffectEscapeSub(), PlayBeside(*this, "exit", 0.01f));
}

// The ghost comes back into the body.
Routine CharacterSprite::EffectRevive(MainSystem& sys) {
    CharacterSprite ghost(_type, _imageId, *GameObject()->Parent());
    ghost.RemoveWeapon();
    ghost.RemoveShield();
    ghost.RemoveHeadgear();
    ghost.ShowShadow(false);
    ghost.StopAnimation();
    const Vec3 place = Position();
    co_await NextFrame();
    sys.Play(SoundEffects::PlayerRevive);
    co_await CAction::Run(1.1f, [&ghost, place](float elapsed) {
        const float height = UTween::Ease(EaseType::OutCubic, Config::ActualMapChipSize, 0, elapsed / 1.1f);
        ghost.SetPosition(place + Vec3(0, height));
        ghost.SetAlpha(engine::Lerp(0.2f, 0.9f, elapsed / 1.1f));
    });
    PlayWalk(Dir::S);
    ghost.Dispose();
    co_await FadeWhite(0.3f, 0, 1);
    co_await Seconds(0.08f);
    co_await FadeWhite(0.2f, 1, 0);
}

// An enemy rises out of a crystal for a moment.
Routine CharacterSprite::EnemyCrystal(int32_t enemyImageId, Dir playerDir, Vec3 position, bool isHideWeaponTrail) {
    if (auto* root = Root(); root && isHideWeaponTrail && _isEquipWeapon) {
        root->Show("effect", false);
        _restore = std::max(_restore, Restore::Visible);
    }
    auto& stage = *GameObject()->Parent();
    CharacterSprite enemy(CharacterType::Enemy, enemyImageId, stage);
    const Vec3 rest = position + Vec3(0, Config::ActualMapChipSize * 3 / 4);
    enemy.UpdatePosition(rest);
    enemy.ShowShadow(false);
    enemy.PlayWalk(playerDir);
    enemy.SetAlpha(0);
    co_await NextFrame();
    enemy.StopAnimation();
    KinetraObject crystal(BundlePath::GetEffect("monstercrystal"), stage, Vec3(Vec2(position)));
    for (crystal.Play("play"); crystal.IsPlaying(); co_await NextFrame()) {
        const int frame = crystal.Frame();
        enemy.SetAlpha(std::clamp(float(std::min(frame - 30, 90 - frame)) / 10, 0.f, 1.f));
        const int lift = std::clamp((frame - 30) / 10, 0, 6);
        enemy.UpdatePosition(rest + Vec3(0, Config::Dot2Size(float(lift))));
    }
}

}  // namespace pelmora
