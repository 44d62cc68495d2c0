#include "navigation/page_group_navigator.h"

#include "tasks/task_helper.h"

namespace pelmora {

void PageGroupNavigator::Add(PageGroupItem item) {
    if (FindItem(item.Key)) throw std::invalid_argument("there are two page groups " + item.Key);
    if (StartingGroupKey.empty()) StartingGroupKey = item.Key;
    _table.push_back(std::move(item));
}

const PageGroupItem* PageGroupNavigator::FindItem(std::string_view key) const {
    for (const auto& item : _table)
        if (item.Key == key) return &item;
    return nullptr;
}

// ── from group to group

PageGroupNavigator::NavigatorRef PageGroupNavigator::Start(CancellationToken token) {
    FollowToken(std::move(token));
    return Enter(StartingGroupKey, {});
}

PageGroupNavigator::NavigatorRef PageGroupNavigator::Start(const PageGroupItem& item, std::optional<int> stateId,
                                                           CancellationToken token) {
    FollowToken(std::move(token));
    return Enter(item, stateId ? std::vector{*stateId} : std::vector<int>(), {}, false);
}

void PageGroupNavigator::FollowToken(CancellationToken token) {
    _token = std::move(token);
    _stop = _token.Register([this] {
        if (_current) _current->Life.Cancel();
    });
}

PageGroupNavigator::NavigatorRef PageGroupNavigator::Enter(std::string key, std::any viewModel) {
    const bool isBack = key.empty();
    std::vector<int> stateStack;
    if (isBack && !_history.empty()) {
        key = _history.back().Key;
        stateStack = std::move(_history.back().StateStack);
        viewModel = std::move(_history.back().ViewModel);
        _history.pop_back();
    } else if (isBack) {
        key = StartingGroupKey;
        viewModel.reset();
    }
    try {
        const auto* item = FindItem(key);
        if (!item) throw std::invalid_argument("no such key");
        if (item->HasNoHistory) _history.clear();
        return Enter(*item, std::move(stateStack), std::move(viewModel), isBack);
    } catch (...) {
        std::throw_with_nested(NavigationUnrecoverableException("page group not found key:" + key));
    }
}

PageGroupNavigator::NavigatorRef PageGroupNavigator::Enter(const PageGroupItem& item, std::vector<int> stateStack,
                                                           std::any viewModel, bool isBack) {
    if (!viewModel.has_value()) viewModel = item.CreateViewModel();
    const auto state =
        std::make_shared<NavigationState>(item.Key, viewModel, item.CreateNavigator(viewModel), item.SkipsHistory);
    PageNavigatorCreated.OnNext(*state->Navigator);
    Republish(*state);
    _current = state;
    _nextGroupKey.clear();
    if (!isBack && _previous && !_previous->SkipsHistory && _previous->Key != item.Key)
        _history.push_back({_previous->Key, _previous->Navigator->StateStack, _previous->ViewModel});
    state->Completion = RunAsync(state, std::move(stateStack));
    FollowAsync(state).FireAndForget();
    return state->Navigator;
}

// Begins later in the tick: groups that end at once and lead to each other must not hold up the program.
Task<std::optional<GroupTransition>> PageGroupNavigator::RunAsync(StateRef state, std::vector<int> stateStack) {
    const auto token = state->Life.Token();
    co_await DelayFrame(0);
    token.ThrowIfCancellationRequested();
    co_return co_await state->Navigator->RunAsync(std::move(stateStack), token);
}

// A run that ends by itself leads on.
Task<> PageGroupNavigator::FollowAsync(StateRef state) {
    const auto run = state->Completion;
    co_await run.NoThrow();
    if (state->Life.IsCancellationRequested()) co_return;
    const auto next = run.Exception() ? std::nullopt : run.Result();
    co_await NavigateAsync(next ? next->Key.value_or("") : "", next ? next->ViewModel : std::any());
}

Task<PageGroupNavigator::NavigatorRef> PageGroupNavigator::NavigateAsync(std::string key, std::any viewModel) {
    if (!_current) throw std::logic_error("PageGroupNavigator is before the start. key:" + key);
    if (Scheduler::Current().IsDestroyed()) throw Cancelled{};
    const TaskSource<> over;  // ends with this call
    if (const auto before = std::exchange(_lastRequest, over.Task())) co_await before.NoThrow();

    _previous = _current;
    _nextGroupKey = key;
    _current->Life.Cancel();
    const auto run = _current->Completion;
    co_await run.NoThrow();
    if (run.IsCanceled()) Cancel.OnNext();
    if (run.IsFaulted()) {
        NavigationErrorArg error{run.Exception(), _current->Key, {}};
        Error.OnNext(error);
        using enum NavigationFailbackMethod;
        key = error.FailbackMethod == Back         ? ""
              : error.FailbackMethod == Reset      ? StartingGroupKey
              : error.FailbackMethod == NavigateTo ? error.FailbackNavigateKey
                                                   : error.Key;
        viewModel.reset();
        co_await DelayFrame(1);  // a group that fails at once is not entered again and again in one tick
    }
    _token.ThrowIfCancellationRequested();
    co_return Enter(std::move(key), std::move(viewModel));
}

// ── events

void PageGroupNavigator::Republish(NavigationState& state) {
    auto& from = *state.Navigator;
    const auto pass = [&](const IPageNavigatorBase::Event& event, const IPageNavigatorBase::Event& to, auto change) {
        state.Events += event.Subscribe(
            [this, &to, change](NavigationEventArgs args) { return to.InvokeAsync((this->*change)(std::move(args))); });
    };
    pass(from.NavigatedFrom, PageNavigatedFrom, &PageGroupNavigator::Arrival);
    pass(from.DataContextChanged, PageDataContextChanged, &PageGroupNavigator::Arrival);
    pass(from.Disposing, PageDisposing, &PageGroupNavigator::Departure);
    pass(from.NavigatingTo, PageNavigatingTo, &PageGroupNavigator::Departure);
    pass(from.Destroying, PageDestroying, &PageGroupNavigator::Departure);
    state.Events += from.Loaded.Subscribe([this](NavigationEventArgs args) {
        args = Arrival(std::move(args));
        _previous = nullptr;
        return PageLoaded.InvokeAsync(std::move(args));
    });
    state.Events += from.Error.Subscribe([this](NavigationErrorArg& error) { Error.OnNext(error); });
}

// Of a group's first page.
NavigationEventArgs PageGroupNavigator::Arrival(NavigationEventArgs args) const {
    if (_previous) args.OldGroupKey = _previous->Key, args.NewGroupKey = _current->Key;
    return args;
}

// Of a page whose group is being left for a known one.
NavigationEventArgs PageGroupNavigator::Departure(NavigationEventArgs args) const {
    if (args.NewGroupKey.empty()) args.NewGroupKey = _nextGroupKey;
    if (!args.NewGroupKey.empty()) args.OldGroupKey = _current->Key;
    return args;
}

}  // namespace pelmora
