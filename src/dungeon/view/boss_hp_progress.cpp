#include "dungeon/actors/enemy.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/effect_anim.h"
#include "engine/scene_helpers.h"
#include "engine/selectable.h"
#include "engine/templates.h"
#include "ui/view_registry.h"

namespace pelmora {

namespace {
struct BossBar {
    engine::Handle<engine::SceneObject> View;
    ~BossBar() {
        if (View) View->Destroy();
    }
};
}  // namespace

// Not while it strikes, since there is enough to see then, and not above the screen.
Routine EffectAnim::BossHpProgress(Enemy& boss) {
    constexpr float kHighest = 462;  // below the player's own numbers
    auto& sys = boss.Sys;
    const auto* figure = boss.View().Root();
    if (!sys.Screen || !figure) co_return;
    const float head = figure->Area().Top() + 20;
    const BossBar bar{CreateView("UI/BossHpProgress", *sys.Screen)};
    bar.View->SetAsFirstSibling();
    auto& slider = engine::Part<engine::Slider>(*bar.View, "hp");
    auto& fill = *slider.FillRect->GetComponent<engine::Image>();
    for (int left = kTicksPerSecond; left > 0 && bar.View && boss.View().GameObject(); co_await NextFrame()) {
        const float share = float(boss.Hp()) / float(boss.MaxHp());
        if (boss.Hp() < 1) left--;
        slider.SetValue(boss.Hp() > 0 ? std::max(share, 0.03f) : 0);
        fill.Tint = share <= 0.3f ? engine::Color{1, 0, 0} : engine::Color{0.5f, 1, 0};
        const Vec2 place = Vec2(boss.ActualPosition()) - Vec2(sys.Global.Camera->LocalPosition());
        const bool isSeen = sys.IsUiVisible && boss.Visible() && boss.View().HpGaugeVisible &&
                            !boss.View().IsAttacking() && place.y < kHighest + Config::ActualMapChipSize / 2;
        bar.View->GetComponent<engine::CanvasGroup>()->Alpha = isSeen;
        bar.View->Rect()->SetAnchoredPosition({place.x, std::min(place.y + head, kHighest)});
    }
}

}  // namespace pelmora
