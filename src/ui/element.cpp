#include "ui/element.h"

#include "engine/templates.h"

namespace pelmora {

// ── life

void AsyncFrameworkElement::Attached() {
    for (auto* part : _parts) part->Find(Object());
}

void AsyncFrameworkElement::Wake() {
    Invoke([this] { AwakeInternal(); });
    Invoke([this] { _awaken = AwakeAsync(CancelOnDestroy()); });
    _awaken.FireAndForget();
}

void AsyncFrameworkElement::Enabled() {
    Invoke([this] { OnEnableInternal(); });
    Invoke([this] { OnEnableAsync(CancelOnDestroy()).FireAndForget(); });
}

void AsyncFrameworkElement::Start() {
    Invoke([this] { StartInternal(); });
    StartUpAsync().FireAndForget();
}

void AsyncFrameworkElement::Disabled() {
    Invoke([this] { OnDisableInternal(); });
    Invoke([this] { OnDisableAsync(CancelOnDestroy()).FireAndForget(); });
}

Task<> AsyncFrameworkElement::StartUpAsync() {
    const auto destroyed = CancelOnDestroy();  // tells it also when the element itself is gone
    const auto awaken = _awaken;
    if (const auto start = StartAsync(destroyed)) co_await start;
    if (awaken) {
        co_await awaken.NoThrow();
        if (awaken.Status() != TaskStatus::Completed) throw Cancelled{};  // the reason was reported when it failed
    }
    destroyed.ThrowIfCancellationRequested();
    OnInitialized(destroyed);
    _initialized.TrySetResult();
}

void AsyncFrameworkElement::Destroyed() {
    _initialized.TrySetCanceled();
    Invoke([this] { _cancelOnDestroy.Cancel(); });
    Invoke([this] { OnDestroyInternal(); });
    TypedBehaviour::Destroyed();
    Invoke([this] { Leave(); });
}

// ── data context

void AsyncFrameworkElement::SetDataContext(AnyModel model) {
    if (!model && !_dataContextCandidate) return;
    _dataContextCandidate = std::move(model);
    if (!InitializedTask().IsCompleted())
        ApplyWhenInitializedAsync().FireAndForget();
    else if (_dataContextCandidate != _dataContext)
        Apply(_dataContextCandidate);
}

Task<> AsyncFrameworkElement::ApplyWhenInitializedAsync() {
    co_await InitializedTask();
    if (_dataContextCandidate != _dataContext) Apply(_dataContextCandidate);
}

void AsyncFrameworkElement::Apply(AnyModel model) {
    if (!Life().IsAlive()) return;
    Leave();
    _entered = model;
    if (auto* attachable = dynamic_cast<AttachableBase*>(model.get())) attachable->OnAttaching();
    if (model) _source = model->PropertyChanged().Subscribe([this](auto name) { _sourcePropertyChanged.OnNext(name); });
    SetData(model);
    _dataContext = std::move(model);
    OnDataContextChanged();
}

void AsyncFrameworkElement::Leave() {
    _source.Dispose();
    const AnyModel left = std::exchange(_entered, nullptr);
    if (auto* attachable = dynamic_cast<AttachableBase*>(left.get())) attachable->OnDetaching();
    std::exchange(_cancelOnUnsubscribed, {}).Cancel();
    _dataContextDisposables.Clear();
}

void AsyncFrameworkElement::OnDataContextChanged() {
    try {
        _dataContextChanged.OnNext(_dataContext);
    } catch (...) {
        Engine().ReportUnhandledException(std::current_exception());
        throw;
    }
}

Task<> AsyncFrameworkElement::SetDataContextAsync(AnyModel model, CancellationToken token) {
    const auto destroyed = CancelOnDestroy();
    const auto initialized = InitializedTask();
    if (auto* initializable = dynamic_cast<IAsyncInitializable*>(model.get()))
        co_await initializable->InitializeAsync(destroyed);
    co_await initialized;
    const auto check = [&] {
        token.ThrowIfCancellationRequested();
        destroyed.ThrowIfCancellationRequested();
    };
    check();
    SetDataContext(model);
    co_await _dataContextChangedAsync.InvokeAsync(model);
    check();
    if (_cancelOnDataContextChanged) _cancelOnDataContextChanged->Cancel();
    _cancelOnDataContextChanged = std::make_unique<CancellationTokenSource>(CancelOnUnsubscribed());
    if (const auto change = OnDataContextChangedAsync(_cancelOnDataContextChanged->Token())) co_await change;
}

void AsyncFrameworkElement::AddIntervalUpdateForDataContext(std::function<void()> update, TimeSpan interval,
                                                            bool isUpdatingFirst) {
    _dataContextDisposables += IntervalUpdater::Start([update = std::move(update)] { return update(), std::nullopt; },
                                                      interval, ErrorHandlingMethod::Ignore, isUpdatingFirst);
}

void ClearDataContextRecursive(const engine::SceneObject& object) {
    for (auto* element : object.GetComponentsInChildren<AsyncFrameworkElement>(true)) element->SetDataContext(nullptr);
}

// ── parts and services

std::vector<engine::SceneObject*> detail::PartBase::FindObjects(engine::SceneObject& view) const {
    std::vector<engine::SceneObject*> all;
    const auto search = [&](const auto& self, engine::SceneObject& object) -> void {
        if (object.Name() == _name) all.push_back(&object);
        for (const auto& child : object.Children()) self(self, *child);
    };
    search(search, view);
    if (all.empty()) throw engine::TemplateError(view.Name() + " has no part \"" + _name + "\"");
    return all;
}

void detail::PartBase::FailOn(const engine::SceneObject& view, const std::type_info& kind) const {
    throw engine::TemplateError("The part \"" + std::string(_name) + "\" of " + view.Name() + " is no " +
                                ShortName(kind));
}

const std::any* detail::FindInDataBags(const engine::Component& from, std::string_view key) {
    bool hasRoot = false;
    const auto look = [&](const AsyncFrameworkElement& element) -> const std::any* {
        hasRoot |= dynamic_cast<const FrameworkRootElement*>(&element) != nullptr;
        const auto found = element.DataBag.find(key);
        return found == element.DataBag.end() ? nullptr : &found->second;
    };
    if (const auto* element = dynamic_cast<const AsyncFrameworkElement*>(&from))
        if (const auto* found = look(*element)) return found;
    for (auto* object = from.Object().Parent(); object && !hasRoot; object = object->Parent())
        for (const auto* element : object->GetComponents<AsyncFrameworkElement>())
            if (const auto* found = look(*element)) return found;
    const auto* root = hasRoot ? nullptr : from.Engine().FindFirst<FrameworkRootElement>();
    return root ? look(*root) : nullptr;
}

}  // namespace pelmora
