#include "navigation/dialog.h"

#include "engine/layout.h"
#include "engine/tweens.h"
#include "storage/sound_effects.h"
#include "tasks/task_helper.h"
#include "tasks/timeline.h"
#include "ui/content_cache.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

DialogBase::DialogBase() : OpeningSound(GetPlayList(SoundEffects::SystemOpenDialog)) {}

DialogBase& DialogBase::Create(const std::string& name, engine::SceneObject& parent, int32_t patternId,
                               ContentCacheMap* cache) {
    const std::string path = "Dialogs/" + name;
    auto& object = cache ? cache->GetContent(path, parent) : CreateView(path, parent);
    auto* dialog = object.GetComponent<DialogBase>();
    if (!dialog) {
        object.Destroy();
        throw std::logic_error("no dialog is registered for " + path);
    }
    if (cache) object.SetAsLastSibling();
    dialog->Name = name;
    if (auto* animator = dialog->Animator()) animator->SetInteger("PatternId", patternId);
    return *dialog;
}

void DialogBase::OnReleasing() {
    Background().Interactable = true;
    Background().Alpha = 0;
    if (auto* window = ForegroundCanvasGroup(); window && HasFadeIn()) window->Alpha = 0;
    _isLoaded = _isClosing = _isClosed = false;
}

void DialogBase::AwakeInternal() {
    NavigatableViewBase::AwakeInternal();
    Background().BlocksRaycasts = true;
    Background().Alpha = 0;
}

void DialogBase::StartInternal() {
    NavigatableViewBase::StartInternal();
    Play(*this, OpeningSound);
    const auto* close = Object().FindDeep("close");
    if (const auto* button = close ? close->GetComponent<CommonButton>() : nullptr)
        Disposables() += button->Click().Subscribe([this](CommonView&) { Close(); });
}

engine::CanvasGroup* DialogBase::ForegroundCanvasGroup() const {
    const auto* window = Object().FindDeep("window");
    return window ? window->GetComponent<engine::CanvasGroup>() : nullptr;
}

// Releases whoever awaits the dialog.
void DialogBase::OnDestroyInternal() {
    CloseImmediately();
    NavigatableViewBase::OnDestroyInternal();
}

// ── showing

namespace {
// A dialog without a title has no title curtain.
void DrawWithoutTitle(const engine::SceneObject& dialog) {
    auto* window = dialog.FindDeep("window");
    auto* title = window ? window->FindDeep("title") : nullptr;
    if (!title || !title->GetComponent<engine::Text>()->GetText().empty()) return;
    window->GetComponent<engine::Image>()->Picture = dialog.Engine().Assets().Sprite("ui/board");
    window->GetComponent<engine::LayoutGroup>()->Padding.top = 30;
    engine::MarkLayout(*window);
}

Task<> HideIndicatorAsync(engine::Handle<engine::SceneObject> indicator) {
    co_await engine::PlayAsync(indicator->GetComponent<engine::Animator>(), "Hide");
    if (indicator) indicator->Destroy();
}

// The window grows a little while it fades in.
void PopUp(engine::CanvasGroup* window) {
    if (!window) return;
    const auto growth = std::make_shared<FloatAnimation>(.94f, 1.f, TimeSpan::FromMilliseconds(200));
    growth->EasingFunction = Easing<SineEase>(EasingMode::EaseOut);
    const auto show = [growth = growth.get(), window = engine::Handle(*window)] {
        if (window) window->Object().SetLocalScale({growth->Value(), growth->Value()});
    };
    show();
    StartAsync(growth, show).FireAndForget();
}
}  // namespace

Task<> DialogBase::ShowAsync(AnyModel dataContext, CancellationToken token) {
    const engine::Handle<DialogBase> self = *this;  // may go away while this waits
    NavigationToken = token;
    try {
        co_await LoadAsync(std::move(dataContext), token);
    } catch (...) {
        if (self) CloseImmediately();
        throw;
    }
    if (!self) co_return;
    if (!_isClosing) {
        _isLoaded = true;
        _loaded.OnNext();
    } else if (!token.IsCancellationRequested()) {
        co_return;  // answered while it faded in: it goes at once
    }
    if (!_isClosed) co_await ToFirstTask(_closed, token).NoThrow();
    if (!token.IsCancellationRequested()) co_return;
    if (self) CloseImmediately();
    throw Cancelled{};
}

// Cancelled while the background fades in, it ends at once. After that the dialog's own preparation comes to its end.
Task<> DialogBase::LoadAsync(AnyModel dataContext, CancellationToken token) {
    const engine::Handle<DialogBase> self = *this;
    engine::Handle<engine::SceneObject> indicator;  // only for dialogs that load slowly
    if (auto* place = Object().Find("Container/Loading")) indicator = CreateView("Controls/DialogLoading", *place);
    // Until it is filled, its buttons say nothing of what they will do.
    Subscription filling = Suspend();
    if (auto* pad = GetDataBagValue<GamePadController>(*this)) pad->StopRepeating();
    const auto shade = FadeBackgroundAsync(true);
    if (HasFadeIn()) co_await shade;
    if (!self) throw Cancelled{};
    PopUp(ForegroundCanvasGroup());
    // A fade without a length ends inside the next call.
    const auto shown = HasFadeIn() ? ToFirstTask(ForegroundFadedIn(), token) : shade;
    const auto closed = ToFirstTask(_closed, token);
    _dataContextChanging.OnNext();
    co_await SetDataContextAsync(std::move(dataContext));
    filling = {};
    if (indicator) HideIndicatorAsync(indicator).FireAndForget();
    if (self) DrawWithoutTitle(Object());
    if (self && !_isClosing) (void)co_await WhenAny<void>({closed, shown});
}

Task<> DialogBase::FadeBackgroundAsync(bool fadeIn) {
    const engine::Handle<DialogBase> self = *this;
    const auto token = NavigationToken;
    co_await AnimationAsync(fadeIn ? "BackgroundFadeIn" : "BackgroundFadeOut");
    if (self && !_isClosed && !token.IsCancellationRequested())
        co_await FadeAsync(Background(), fadeIn ? 1 : 0, TimeSpan::FromMilliseconds(fadeIn ? 100 : 80), token);
}

// ── flows

void DialogBase::RunFlow(Task<> flow) {
    DisposeOn(Suspend(), std::move(flow)).FireAndForget();
}

Subscription DialogBase::Suspend() {
    ++_suspensions;
    Background().Interactable = false;
    return Subscription([self = engine::Handle(*this)] {
        if (self && --self->_suspensions == 0) self->Background().Interactable = !self->_isClosing;
    });
}

// ── closing

void DialogBase::Close() {
    if (_isClosing) return;
    Background().Interactable = false;
    StartClosing();
    if (NavigationToken.IsCancellationRequested()) return;
    Then(FadeBackgroundAsync(false), [self = engine::Handle(*this)](const Task<>&) {
        if (self && !self->NavigationToken.IsCancellationRequested()) self->OnClosed();
    }).FireAndForget();
}

void DialogBase::CloseImmediately() {
    StartClosing();
    OnClosed();
}

Task<> DialogBase::CloseAsync() {
    if (_isClosed) return CompletedTask();
    const auto closed = ToFirstTask(_closed, NavigationToken);
    Close();
    return closed;
}

void DialogBase::CloseAfter(TimeSpan delay) {
    OnSuccess(Delay(delay, CancelOnDestroy()), [this] { Close(); }).FireAndForget();
}

void DialogBase::StartClosing() {
    if (!std::exchange(_isClosing, true)) _closing.OnNext();
}

void DialogBase::OnClosed() {
    if (!std::exchange(_isClosed, true)) _closed.OnNext();
}

}  // namespace pelmora
