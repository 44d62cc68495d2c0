#include "navigation/navigatable_view.h"

#include <iostream>

#include "base/format.h"
#include "tasks/combinators.h"
#include "tasks/timeline.h"

namespace pelmora {

namespace {
constexpr TimeSpan kFade = TimeSpan::FromMilliseconds(200), kPauseAfterFadeOut = TimeSpan::FromMilliseconds(200);
}

void NavigatableViewBase::AwakeInternal() {
    // An old and a new page overlap for a moment; a third of one class hints at a leak.
    const std::string type = ShortName(typeid(*this));
    if (const int count = _counter.emplace(type).Count(); count > 2)
        std::clog << Format("{0}が同時に{1}個作られています!", type, count) << "\n";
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
    auto* group = ForegroundCanvasGroup();
    if (!group) co_return;
    co_await FadeAsync(*group, fadeIn ? 1 : 0, kFade);
    if (!fadeIn) co_await Delay(kPauseAfterFadeOut);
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
