#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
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

// Places count from the middle of the screen, y upward.
constexpr float kHighestBar = 462;  // below the HUD

// Above the boss's head; beside it when the HUD or the player is there. The head's height includes damage popups.
Vec2 PlaceBossBar(Vec2 boss, float headHeight, Vec2 player, Vec2 barSize) {
    constexpr float kCell = Config::ActualMapChipSize, kPlayerWidth = 68;
    const Vec2 above = boss + Vec2{0, headHeight + barSize.y / 2};
    const Vec2 fromPlayer = above - player;
    const bool coversPlayer = std::abs(fromPlayer.x) < (barSize.x + kPlayerWidth) / 2 && fromPlayer.y > -kCell / 2 &&
                              fromPlayer.y < 1.5f * kCell;
    if (above.y <= kHighestBar && !coversPlayer) return above;

    const float aside = kCell + 16 + barSize.x / 2;
    const bool fitsRight = boss.x + aside + barSize.x / 2 <= engine::kCanvasSize.x / 2;  // the minimap is on the left
    return {boss.x + (fitsRight ? aside : -aside), std::min(boss.y + kCell, kHighestBar)};
}
}  // namespace

// The bar is hidden while the boss attacks, and while the boss is above the screen.
Routine EffectAnim::BossHpProgress(Enemy& boss) {
    constexpr float kPopupTop = 150;  // of a critical hit's popup, above the boss's position
    auto& sys = boss.Sys;
    const auto* figure = boss.View().Root();
    if (!sys.Screen || !figure) co_return;
    const float head = std::max(figure->Area().Top(), kPopupTop);
    const BossBar bar{CreateView("UI/BossHpProgress", *sys.Screen)};
    bar.View->SetAsFirstSibling();
    auto& slider = engine::Part<engine::Slider>(*bar.View, "hp");
    auto& fill = *slider.FillRect->GetComponent<engine::Image>();
    for (int left = kTicksPerSecond; left > 0 && bar.View && boss.View().GameObject(); co_await NextFrame()) {
        const float share = float(boss.Hp()) / float(boss.MaxHp());
        if (boss.Hp() < 1) left--;
        slider.SetValue(boss.Hp() > 0 ? std::max(share, 0.03f) : 0);
        fill.Tint = share <= 0.3f ? engine::Color{1, 0, 0} : engine::Color{0.5f, 1, 0};
        const Vec2 camera = sys.Global.Camera->LocalPosition();
        const Vec2 place = Vec2(boss.ActualPosition()) - camera;
        const bool isSeen = sys.IsUiVisible && boss.Visible() && boss.View().HpGaugeVisible &&
                            !boss.View().IsAttacking() && place.y < kHighestBar + Config::ActualMapChipSize / 2;
        bar.View->GetComponent<engine::CanvasGroup>()->Alpha = isSeen;
        auto& rect = *bar.View->Rect();
        rect.SetAnchoredPosition(
            PlaceBossBar(place, head, Vec2(sys.Player().ActualPosition()) - camera, {rect.Rect().w, rect.Rect().h}));
    }
}

}  // namespace pelmora
