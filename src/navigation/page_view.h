// A page is a template, content/views/Pages/HomePage.xml, and a class that is registered for it:
//     class HomePage final : public View<HomePageModel, PageViewBase> { ... };
//     REGISTER_VIEW(HomePage, "Pages/HomePage")
// A page navigator shows it with NavigateAsync<HomePage>.
#pragma once
#include "navigation/navigatable_view.h"
#include "tasks/state_machine.h"

namespace pelmora {

// A page that is kept for the next time instead of being made anew.
struct ICacheablePage {
    virtual void OnCaching() {}
    virtual void OnCached() {}
    virtual void OnRecycled() {}

protected:
    ~ICacheablePage() = default;
};
// A page that doesn't stay when the same one is asked for again.
struct INonrecyclablePage {};

class PageViewBase : public NavigatableViewBase {
public:
    Task<> LoadedAsync() { return StartCoroutine(LoadedIterator()); }
    Task<> ChangeStateAsync(std::optional<int> stateId) { return StartCoroutine(ChangeStateIterator(stateId)); }
    // Awaited when the page is left, between Disposing and NavigatingTo. A failure goes to the navigator's Error, and
    // the change of page goes on.
    virtual Task<> DisposeAsync() { return CompletedTask(); }

    // Ends the page's state with this key. It waits until the state asks for it.
    void NavigateTo(TransitionKey key);
    Task<TransitionKey> AwaitNavigatedTo(CancellationToken token);

protected:
    virtual Routine LoadedIterator() { co_return; }                         // before the page counts as loaded
    virtual Routine ChangeStateIterator(std::optional<int>) { co_return; }  // when its group goes on to this state

private:
    std::optional<TransitionKey> _transitionKey;
    Subject<const TransitionKey&> _navigatedTo;
};

}  // namespace pelmora
