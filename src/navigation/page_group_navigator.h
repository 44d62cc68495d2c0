// The top of the game's navigation: named groups of pages, of which one runs at a time. A group's run ends with the
// group to go to next; without one, it goes back to where the player came from.
#pragma once
#include <memory>

#include "navigation/page_view.h"
#include "tasks/async_handler_list.h"
#include "tasks/state_machine.h"

namespace pelmora {

struct NavigationUnrecoverableException : std::runtime_error {
    using runtime_error::runtime_error;
};

enum class NavigationFailbackMethod : int32_t { ReloadPage = 0, Back = 1, Reset = 2, NavigateTo = 3 };

// A failure, told to everybody who listens. One of them may choose where the game goes on.
struct NavigationErrorArg {
    std::exception_ptr Exception;
    std::string Key;  // of the group in which it happened
    std::string FailbackNavigateKey;
    NavigationFailbackMethod FailbackMethod = NavigationFailbackMethod::ReloadPage;
};

struct NavigationEventArgs {
    engine::Handle<PageViewBase> Page;  // null before a group's first one
    AnyModel DataContext;
    std::string OldGroupKey, NewGroupKey;  // only when the event belongs to a change of group
    bool IsGroupNavigation() const { return !NewGroupKey.empty(); }
};

// Runs one group, once. In the order of a change: the old page's Disposing and NavigatingTo, then Destroying, and
// NavigatedFrom, DataContextChanged and Loaded of the new one. Each waits for its handlers.
class IPageNavigatorBase {
public:
    using Event = AsyncHandlerList<NavigationEventArgs>;
    virtual ~IPageNavigatorBase() = default;

    // From a saved stack of states, or from the first state.
    virtual Task<std::optional<GroupTransition>> RunAsync(std::vector<int> stateStack, CancellationToken token) = 0;

    std::vector<int> StateStack;  // the current state last
    engine::Handle<PageViewBase> CurrentPage;
    Event NavigatedFrom, DataContextChanged, Loaded, Disposing, NavigatingTo, Destroying;
    Subject<NavigationErrorArg&> Error;  // of what went wrong without ending the run
};

struct PageGroupItem {
    using NavigatorRef = std::shared_ptr<IPageNavigatorBase>;
    std::string Key;
    std::function<std::any()> CreateViewModel;
    std::function<NavigatorRef(const std::any& viewModel)> CreateNavigator;
    bool HasNoHistory = false;  // entering it forgets the way so far, but for the group just left
    bool SkipsHistory = false;  // Back never returns to this group

    // The function makes the group's model, a shared_ptr, and the navigator is made from that.
    template <class TNavigator, class CreateModel>
    static PageGroupItem Item(std::string key, CreateModel createViewModel) {
        using Model = std::invoke_result_t<CreateModel>;
        return {std::move(key), [=] { return std::any(createViewModel()); },
                [](const std::any& model) -> NavigatorRef {
                    return std::make_shared<TNavigator>(std::any_cast<Model>(model));
                }};
    }
};

class PageGroupNavigator {
public:
    using NavigatorRef = PageGroupItem::NavigatorRef;

    std::string StartingGroupKey;  // the first group's unless told
    void Add(PageGroupItem item);
    const PageGroupItem* FindItem(std::string_view key) const;  // null: there is no such group

    // Runs until the token is cancelled. The second form begins somewhere else.
    NavigatorRef Start(CancellationToken token);
    NavigatorRef Start(const PageGroupItem& item, std::optional<int> stateId, CancellationToken token);
    // Leaves the current group, and ends when the new one has begun. Without a key it goes back, without a view model
    // the group gets a new one. Requests run one after another.
    Task<NavigatorRef> NavigateAsync(std::string key, std::any viewModel = {});

    std::string CurrentGroupKey() const { return _current ? _current->Key : ""; }
    PageViewBase* CurrentPage() const { return _current ? _current->Navigator->CurrentPage.Get() : nullptr; }

    Subject<IPageNavigatorBase&> PageNavigatorCreated;
    IPageNavigatorBase::Event PageNavigatedFrom, PageDataContextChanged, PageLoaded, PageNavigatingTo, PageDisposing,
        PageDestroying;
    Subject<> Cancel;  // a group's run was cut off
    Subject<NavigationErrorArg&> Error;

private:
    struct NavigationState {
        std::string Key;
        std::any ViewModel;
        NavigatorRef Navigator;
        bool SkipsHistory;
        CancellationTokenSource Life;
        Task<std::optional<GroupTransition>> Completion;
        Scope Events;
    };
    struct PageGroupHistory {
        std::string Key;
        std::vector<int> StateStack;
        std::any ViewModel;
    };
    using StateRef = std::shared_ptr<NavigationState>;

    void FollowToken(CancellationToken token);
    NavigatorRef Enter(std::string key, std::any viewModel);
    NavigatorRef Enter(const PageGroupItem& item, std::vector<int> stateStack, std::any viewModel, bool isBack);
    Task<std::optional<GroupTransition>> RunAsync(StateRef state, std::vector<int> stateStack);
    Task<> FollowAsync(StateRef state);
    void Republish(NavigationState& state);
    NavigationEventArgs Arrival(NavigationEventArgs args) const;
    NavigationEventArgs Departure(NavigationEventArgs args) const;

    std::vector<PageGroupItem> _table;
    std::vector<PageGroupHistory> _history;
    StateRef _current, _previous;  // the latter until the new group's first page has loaded
    std::string _nextGroupKey;
    Task<> _lastRequest;
    CancellationToken _token;
    Subscription _stop;
};

}  // namespace pelmora
