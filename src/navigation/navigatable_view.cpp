#include "navigation/navigatable_view.h"

#include "navigation/main_scene_base.h"
#include "tasks/combinators.h"
#include "tasks/timeline.h"

namespace pelmora {

namespace {
constexpr TimeSpan kFade = TimeSpan::FromMilliseconds(200);
}

engine::CanvasGroup* NavigatableViewBase::ForegroundCanvasGroup() const {
    const auto* window = Object().FindDeep("window");
    auto* group = window ? window->GetComponent<engine::CanvasGroup>() : nullptr;
    return group ? group : GetComponent<engine::CanvasGroup>();
}

void NavigatableViewBase::AwakeInternal() {
    if (auto* group = ForegroundCanvasGroup(); group && HasFadeIn()) group->Alpha = 0;
    MainSceneBase = Engine().FindFirst<pelmora::MainSceneBase>();
}

Task<> NavigatableViewBase::OnDataContextChangedAsync(CancellationToken) {
    const engine::Handle<NavigatableViewBase> self = *this;
    co_await InitializeAsync(NavigationToken);
    if (!self) throw Cancelled{};
    if (HasFadeIn())
        OnSuccess(FadeForegroundAsync(true), [self] {
            if (self) self->_foregroundFadedIn.OnNext();
        }).FireAndForget();
    else
        AnimationAsync("Active").FireAndForget(), _foregroundFadedIn.OnNext();
}

Task<> NavigatableViewBase::FadeForegroundAsync(bool fadeIn) {
    const engine::Handle<NavigatableViewBase> self = *this;
    co_await AnimationAsync(fadeIn ? "ForegroundFadeIn" : "ForegroundFadeOut");
    if (!self) throw Cancelled{};
    if (auto* group = ForegroundCanvasGroup()) co_await FadeAsync(*group, fadeIn ? 1 : 0, kFade);
}

Task<> NavigatableViewBase::AnimationAsync(std::string state) {
    auto* animator = Animator();
    if (!animator || !animator->HasState(state)) co_return;
    animator->SetTrigger(state);
    const auto token = NavigationToken;
    while ((co_await ToFirstTask(animator->StateExited(), token)).Name != state) {
    }
}

Task<> FadeAsync(engine::CanvasGroup& group, float alpha, TimeSpan duration, CancellationToken token) {
    if (group.Alpha == alpha) return CompletedTask();
    const auto fade = std::make_shared<FloatAnimation>(group.Alpha, alpha, duration);
    fade->IsActive = [group = engine::Handle(group)] { return bool(group); };
    return StartAsync(
        fade,
        [fade = fade.get(), group = engine::Handle(group)] {
            if (group) group->Alpha = fade->Value();
        },
        std::move(token));
}

CancellationToken GetNavigationToken(const engine::Component& element) {
    if (const auto* page = GetDataBagValue<IPageNavigationTokenGetter>(element)) return page->GetPageNavigationToken();
    CancellationTokenSource ended;
    ended.Cancel();
    return ended.Token();
}

}  // namespace pelmora
