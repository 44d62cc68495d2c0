#include <algorithm>

#include "dungeon/actors/enemy.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/effect_anim.h"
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

// It stays above the boss's head, and is hidden while the boss attacks.
Routine EffectAnim::BossHpProgress(Enemy& boss) {
    auto& sys = boss.Sys;
    const auto* figure = boss.View().Root();
    if (!sys.Screen || !figure) co_return;
    const BossBar bar{CreateView("UI/BossHpProgress", *sys.Screen)};
    bar.View->SetAsFirstSibling();
    auto& slider = engine::Part<engine::Slider>(*bar.View, "hp");
    auto& fill = *slider.FillRect->GetComponent<engine::Image>();
    auto& rect = *bar.View->Rect();
    // The bar of a tall boss lies on its hat, or the player's numbers would cover it whenever he fights from the south.
    constexpr float kHighest = 122;
    const Vec2 aboveHead{0, std::min(figure->Area().Top(), kHighest) + rect.Rect().Size().y / 2};
    for (int left = kTicksPerSecond; left > 0 && bar.View && boss.View().GameObject(); co_await NextFrame()) {
        const float share = float(boss.Hp()) / float(boss.MaxHp());
        if (boss.Hp() < 1) left--;
        slider.SetValue(boss.Hp() > 0 ? std::max(share, 0.03f) : 0);
        fill.Tint = share <= 0.3f ? engine::Color{1, 0, 0} : engine::Color{0.5f, 1, 0};
        bar.View->GetComponent<engine::CanvasGroup>()->Alpha =
            sys.IsUiVisible && boss.Visible() && boss.View().HpGaugeVisible && !boss.View().IsAttacking();
        rect.SetAnchoredPosition(Vec2(boss.ActualPosition()) - Vec2(sys.Global.Camera->LocalPosition()) + aboveHead);
    }
}

}  // namespace pelmora
