#include "navigation/navigatable_view.h"

#include "tasks/combinators.h"
#include "tasks/timeline.h"

namespace pelmora {

namespace {
constexpr TimeSpan kFade = TimeSpan::FromMilliseconds(200);
}

void NavigatableViewBase::AwakeInternal() {
    if (auto* group = ForegroundCanvasGroup(); group && HasFadeIn()) group->Alpha = 0;
}

Task<> NavigatableViewBase::OnDataContextChangedAsync(CancellationToken) {
    const engine::Handle<NavigatableViewBase> self = *this;
    co_await InitializeAsync(NavigationToken);
    if (!self) throw Cancelled{};
    const auto fade = HasFadeIn() ? FadeForegroundAsync(true) : CompletedTask();
    if (!HasFadeIn()) AnimationAsync("Active").FireAndForget();
    OnSuccess(fade, [self] {
        if (self) self->_foregroundFadedIn.OnNext();
    }).FireAndForget();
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
    const auto show = [fade = fade.get(), group = engine::Handle(group)] {
        if (group) group->Alpha = fade->Value();
    };
    return StartAsync(fade, show, std::move(token));
}

CancellationToken GetNavigationToken(const engine::Component& element) {
    if (const auto* page = GetDataBagValue<IPageNavigationTokenGetter>(element)) return page->GetPageNavigationToken();
    CancellationTokenSource ended;
    ended.Cancel();
    return ended.Token();
}

}  // namespace pelmora
