#include "dungeon/view/effect_anim.h"

#include <cmath>
#include <numbers>

#include "dungeon/actors/character_base.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/movements.h"
#include "engine/engine.h"
#include "engine/graphic.h"

namespace pelmora {

namespace {

constexpr float kFontWidth = Config::Dot2Size(48) * 0.4f;
constexpr float kPopupOffsetY = Config::Dot2Size(28);
constexpr float kCriticalOffsetY = Config::Dot2Size(17);  // above its number

float CalcFontWidth(char digit) {
    constexpr float kFactors[] = {0.92f, 0.68f, 0.9f, 0.9f, 0.9f, 0.9f, 0.9f, 0.86f, 0.92f, 0.9f};
    return kFactors[digit - '0'] * kFontWidth;
}

// Pictures that jump up together; gone with the routine that moves them.
class Popup {
public:
    Popup(CharacterBase& target, Vec3 offset, float depth) {
        auto& object = target.Sys.Global.KinetraView->AddChild("Popup");
        object.SetLocalPosition({Vec2(target.PopupPosition() + offset + Vec3(0, kPopupOffsetY)), depth});
        _object = object;
    }
    Popup(Popup&&) = default;
    ~Popup() {
        if (_object) _object->Destroy();
    }

    void AddPicture(std::string_view path, float x = 0, float scale = 1) {
        auto& object = _object->AddChild("Picture");
        object.SetLocalPosition({x, 0});
        auto& picture = object.AddComponent<engine::SpriteRenderer>();
        picture.Picture = object.Engine().Assets().Sprite(path);
        picture.SortingLayer = "Popup";
        picture.Unit = kFontWidth / 48 * scale;
    }
    void AddDigits(int32_t value, char color) {
        const auto digits = std::to_string(value);
        float width = 0;
        for (const char digit : digits) width += CalcFontWidth(digit);
        for (float x = -width / 2; const char digit : digits) {
            const float own = CalcFontWidth(digit);
            AddPicture(BundlePath::GetPopupDigit(digit, color), x + own / 2);
            x += own;
        }
    }

    // Falls back, bounces and comes to rest. The numbers are those of its steps, of which there are 38 a second.
    static Routine Jump(Popup popup) {
        constexpr float kGravity = 1.728f;
        float speed = 8.496f, height = 0;
        for (int tick = 0, steps = 0;; tick++) {
            if (steps < int(float(tick) / kTicksPerSecond / 0.033f * 1.25f)) {
                steps++;
                height += speed;
                speed -= kGravity;
                if (height <= 0) {
                    height = 0;
                    speed *= -0.45f;
                }
                popup.SetHeight(height);
                if (height == 0 && std::abs(speed) < 3.401f) break;
            }
            co_await NextFrame();
        }
        co_await Seconds(0.1f);
    }

private:
    void SetHeight(float height) {
        if (!_object) return;
        for (const auto& picture : _object->Children()) picture->SetLocalPosition({picture->LocalPosition().x, height});
    }
    engine::Handle<engine::SceneObject> _object;
};

Routine PopupDigits(CharacterBase& target, int32_t value, char color, Vec3 offset = {}, float depth = 0) {
    Popup popup(target, offset, depth);
    popup.AddDigits(value, color);
    co_await Popup::Jump(std::move(popup));
}
Routine PopupTextImage(CharacterBase& target, std::string_view path, Vec3 offset = {}, float depth = 0) {
    Popup popup(target, offset, depth);
    popup.AddPicture(path, 0, 0.6f);  // words are longer than numbers
    co_await Popup::Jump(std::move(popup));
}
Routine PopupCritical(CharacterBase& target) {
    co_await Seconds(0.08f);
    co_await PopupTextImage(target, BundlePath::GetPopupCritical, Vec3(0, kCriticalOffsetY));
}

}  // namespace

Routine EffectAnim::PopupDamageValue(CharacterBase& target, int32_t value, bool isCritical) {
    if (isCritical) target.Sys.PlayAside(PopupCritical(target));
    co_await PopupDigits(target, value, isCritical ? 'y' : 'w');
}
Routine EffectAnim::PopupDamageValue(CharacterBase& target, int32_t value, Vec3 offset, float depth) {
    return PopupDigits(target, value, 'w', offset, depth);
}
Routine EffectAnim::PopupCureValue(CharacterBase& target, int32_t value) {
    return PopupDigits(target, value, 'g');
}
Routine EffectAnim::PopupMiss(CharacterBase& target, Vec3 offset, float depth) {
    return PopupTextImage(target, BundlePath::GetPopupMiss, offset, depth);
}
Routine EffectAnim::PopupResist(CharacterBase& target) {
    return PopupTextImage(target, BundlePath::GetPopupResist);
}

Routine EffectAnim::JumpInCaptureEvent(CharacterBase& target) {
    co_await Seconds(0.9f);
    co_await CAction::Lerp(0.35f, 0.f, std::numbers::pi_v<float>, [&target, place = target.Position()](float turn) {
        target.SetPosition(place + Vec3(0, Config::Dot2Size(30) * std::sin(turn)));
    });
}

}  // namespace pelmora
