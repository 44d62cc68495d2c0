#include "app/shell/loading.h"

#include "navigation/navigatable_view.h"

namespace pelmora {

Subscription LoadingIndicator::Busy() {
    ++_count;
    return Subscription([this] { --_count; });
}

Task<> LoadingIndicator::LoadingOn(AsyncAction action, CancellationToken token) {
    token.ThrowIfCancellationRequested();
    const auto work = action(token);
    if (work.IsCompleted()) co_return work.Result();
    const auto busy = Busy();
    co_await work;
}

Task<> LoadingIndicator::FadeAsync(bool isCovered) {
    _fade.Cancel();
    _fade = CancellationTokenSource(CancelOnDestroy());
    const auto token = _fade.Token();
    _cover->Object().SetActive(true);
    co_await pelmora::FadeAsync(*_cover, isCovered ? 1 : 0, TimeSpan::FromMilliseconds(100), token);
    if (!isCovered && !token.IsCancellationRequested()) _cover->Object().SetActive(false);
}

void LoadingIndicator::Follow(PageGroupNavigator& navigator) {
    auto& scope = Disposables();
    scope += navigator.PageDisposing.Subscribe([this](const NavigationEventArgs&) { return FadeAsync(true); });
    // A page's own fade-in runs while the cover fades out.
    scope += navigator.PageNavigatedFrom.Subscribe([this](const NavigationEventArgs& args) {
        _pageChange = Busy();
        if (args.Page->HasFadeIn()) FadeAsync(false).FireAndForget();
        return CompletedTask();
    });
    scope += navigator.PageDataContextChanged.Subscribe([this](const NavigationEventArgs& args) {
        _pageChange.Dispose();
        return args.Page->HasFadeIn() ? CompletedTask() : FadeAsync(false);
    });
    scope += navigator.Cancel.Subscribe([this] { _pageChange.Dispose(); });
    scope += navigator.Error.Subscribe([this](const NavigationErrorArg&) { _pageChange.Dispose(); });
}

// The spinner appears only after a delay, so that short work shows nothing.
void LoadingIndicator::LateStep() {
    constexpr int patience = 20;
    _ticks = IsLoading() ? _ticks + 1 : 0;
    _sign->Alpha = std::clamp(_sign->Alpha + (_ticks > patience ? .1f : -.1f), 0.f, 1.f);
    if (_sign->Alpha > 0) _wheel->SetRotation(-6.f * float(Engine().Frame() % 60));
}

}  // namespace pelmora
