#include "navigation/page_navigator.h"

namespace pelmora {

Task<std::optional<GroupTransition>> PageNavigatorBase::RunAsync(std::vector<int> stateStack, CancellationToken token) {
    const auto self = shared_from_this();
    const auto run = RunAsyncInternal(std::move(stateStack), std::move(token));
    co_await run.NoThrow();
    if (CurrentPage) {
        const auto next = run.Exception() ? std::nullopt : run.Result();
        co_await DisposePageAsync(next ? next->Key.value_or("") : "");
    }
    if (_lastCts) _lastCts->Cancel();
    co_return run.Result();
}

Task<> PageNavigatorBase::DisposePageAsync(std::string newGroupKey) {
    const NavigationEventArgs args{CurrentPage, CurrentPage->DataContext(), "", std::move(newGroupKey)};
    co_await Disposing.InvokeAsync(args);
    try {
        if (args.Page) co_await args.Page->DisposeAsync();
    } catch (const Cancelled&) {  // is no failure
    } catch (const std::exception&) {
        NavigationErrorArg error{std::current_exception(),
                                 MainScene ? MainScene->GroupNavigator.CurrentGroupKey() : ""};
        Error.OnNext(error);
    }
    co_await NavigatingTo.InvokeAsync(args);
}

Task<PageNavigatorBase::PageRef> PageNavigatorBase::NavigateAsync(PageType type, AnyModel dataContext,
                                                                  CancellationToken token) {
    const auto self = shared_from_this();
    if (CurrentPage) co_await DisposePageAsync("");
    if (_lastCts) _lastCts->Cancel();
    _lastCts.emplace(token);
    _lastNavigation = ShowPageAsync(_lastNavigation, std::move(type), std::move(dataContext), _lastCts->Token());
    co_return co_await _lastNavigation;
}

Task<PageNavigatorBase::PageRef> PageNavigatorBase::ShowPageAsync(Task<PageRef> before, PageType type,
                                                                  AnyModel dataContext, CancellationToken token) {
    const auto self = shared_from_this();
    if (before && !before.IsCompleted()) co_await before;
    co_await DelayFrame(0);  // lets the caller finish its own call first
    if (!MainScene) throw NavigationUnrecoverableException("main scene not found");
    const PageRef page = co_await MainScene->NavigateAsync(
        std::move(type), [&] { return Destroying.InvokeAsync({CurrentPage, dataContext}); });
    const NavigationEventArgs args{page, dataContext};
    const auto check = [&] {
        token.ThrowIfCancellationRequested();
        if (!page) throw Cancelled{};
    };
    co_await NavigatedFrom.InvokeAsync(args);
    check();
    co_await page->InitializedTask();
    check();
    CurrentPage = page;
    page->NavigationToken = token;
    co_await page->SetDataContextAsync(dataContext);
    check();
    co_await DataContextChanged.InvokeAsync(args);
    check();
    co_await page->LoadedAsync();
    check();
    co_await Loaded.InvokeAsync(args);
    co_return page;
}

Task<std::optional<GroupTransition>> StateMachinePageNavigatorBase::RunAsyncInternal(std::vector<int> stateStack,
                                                                                     CancellationToken token) {
    const auto states = _sm.StateChanged().Subscribe([this](const std::vector<int>& stack) { StateStack = stack; });
    Initialize();  // enters the first state
    co_return co_await _sm.RunAsync(std::move(token), GetInitialState(std::move(stateStack)));
}

}  // namespace pelmora
