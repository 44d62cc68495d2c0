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

bool IsOnScreen(Vec2 place, Vec2 barSize) {
    return std::abs(place.x) + barSize.x / 2 <= engine::kCanvasSize.x / 2 && place.y <= kHighestBar;
}
bool Touches(Vec2 place, Vec2 barSize, engine::Rect area) {
    const auto both = area.Intersect({place.x - barSize.x / 2, place.y - barSize.y / 2, barSize.x, barSize.y});
    return both.w > 0 && both.h > 0;
}

// Above the boss's head; beside it when the HUD or the player is there. The head's height includes damage popups.
Vec2 PlaceBossBar(Vec2 boss, float headHeight, Vec2 player, Vec2 barSize, const std::vector<Vec2>& otherBosses) {
    constexpr float kCell = Config::ActualMapChipSize, kPlayerWidth = 68;
    const Vec2 above = boss + Vec2{0, headHeight + barSize.y / 2};
    const Vec2 fromPlayer = above - player;
    const bool coversPlayer = std::abs(fromPlayer.x) < (barSize.x + kPlayerWidth) / 2 && fromPlayer.y > -kCell / 2 &&
                              fromPlayer.y < 1.5f * kCell;
    if (above.y <= kHighestBar && !coversPlayer) return above;

    const Vec2 aside{kCell + 16 + barSize.x / 2, std::min(kCell, kHighestBar - boss.y)};
    const Vec2 right = boss + aside, left = boss + Vec2{-aside.x, aside.y};
    const auto isAnothers = [&](Vec2 place) {
        return std::ranges::any_of(otherBosses, [&](Vec2 other) {
            return Touches(place, barSize, {other.x - kCell, other.y - kCell / 2, 2 * kCell, 2 * kCell});
        });
    };
    for (const Vec2 place : {right, left})  // the minimap is on the left
        if (IsOnScreen(place, barSize) && !isAnothers(place)) return place;
    if (coversPlayer) return IsOnScreen(right, barSize) ? right : left;
    const float mostX = (engine::kCanvasSize.x - barSize.x) / 2;
    return {std::clamp(boss.x, -mostX, mostX), kHighestBar};
}

// The nearest place that leaves the older bars free.
Vec2 AvoidOlderBars(Vec2 wanted, const engine::SceneObject& view) {
    const Vec2 size = view.Rect()->Rect().Size(), step = size + Vec2{8, 8};
    std::vector<engine::Rect> taken;
    std::vector<Vec2> places{wanted};
    const auto& views = view.Parent()->Children();  // the newest first
    for (auto i = std::ranges::find(views, &view, &std::unique_ptr<engine::SceneObject>::get) + 1;
         i != views.end() && (*i)->Name() == view.Name(); ++i) {
        taken.push_back((*i)->Rect()->WorldRect());
        const Vec2 other = taken.back().Center();
        for (const float side : {1.f, -1.f}) {
            places.push_back({other.x + side * step.x, wanted.y});
            places.push_back({wanted.x, other.y + side * step.y});
        }
    }
    const auto isFree = [&](Vec2 place) {
        return std::ranges::none_of(taken, [&](auto& bar) { return Touches(place, size, bar); });
    };
    if (isFree(wanted)) return wanted;
    std::erase_if(places, [&](Vec2 place) { return !isFree(place) || !IsOnScreen(place, size); });
    const auto distance = [&](Vec2 place) { return std::hypot(place.x - wanted.x, place.y - wanted.y); };
    return places.empty() ? wanted : *std::ranges::min_element(places, {}, distance);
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
    Vec2 offset;  // from the boss; a fallen one's bar keeps it
    for (int left = kTicksPerSecond; left > 0 && bar.View && boss.View().GameObject(); co_await NextFrame()) {
        const float share = float(boss.Hp()) / float(boss.MaxHp());
        if (boss.Hp() < 1) left--;
        slider.SetValue(boss.Hp() > 0 ? std::max(share, 0.03f) : 0);
        fill.Tint = share <= 0.3f ? engine::Color{1, 0, 0} : engine::Color{0.5f, 1, 0};
        const Vec2 camera = sys.Global.Camera->LocalPosition();
        const Vec2 place = Vec2(boss.ActualPosition()) - camera;
        const bool isAbove = place.y >= kHighestBar + Config::ActualMapChipSize / 2;  // then it takes no other's place
        const bool isSeen =
            sys.IsUiVisible && boss.Visible() && boss.View().HpGaugeVisible && !boss.View().IsAttacking() && !isAbove;
        bar.View->GetComponent<engine::CanvasGroup>()->Alpha = isSeen;
        std::vector<Vec2> others;
        for (const Enemy* enemy : sys.GetEnemies())
            if (enemy->IsBoss() && enemy != &boss) others.push_back(Vec2(enemy->ActualPosition()) - camera);
        auto& rect = *bar.View->Rect();
        const Vec2 player = Vec2(sys.Player().ActualPosition()) - camera;
        if (isAbove)
            offset = {};
        else if (boss.Hp() > 0)
            offset = AvoidOlderBars(PlaceBossBar(place, head, player, rect.Rect().Size(), others), *bar.View) - place;
        rect.SetAnchoredPosition(place + offset);
    }
}

}  // namespace pelmora
