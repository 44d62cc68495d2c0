// Runs a group of pages. Each state shows a page and waits for what leads on:
//     class HomeNavigator final : public GroupModelStateMachinePageNavigatorBase<HomeGroupModel> {
//         void Initialize() override {
//             AddState(1, [this](CancellationToken token) {
//                 return RunAsync<HomePage>(GroupModel->Page, [](HomePage& page) { return page.Transition(); }, token);
//             });
//         }
//     };
#pragma once
#include "navigation/main_scene_base.h"

namespace pelmora {

class PageNavigatorBase : public IPageNavigatorBase, public std::enable_shared_from_this<PageNavigatorBase> {
public:
    engine::Handle<pelmora::MainSceneBase> MainScene;

    Task<std::optional<GroupTransition>> RunAsync(std::vector<int> stateStack, CancellationToken token) final;

    // Ends when the page has loaded.
    template <class TPage>
    Task<engine::Handle<TPage>> NavigateAsync(AnyModel dataContext, CancellationToken token) {
        const auto page = co_await NavigateAsync(PageType::Of<TPage>(), std::move(dataContext), std::move(token));
        co_return dynamic_cast<TPage*>(page.Get());
    }

protected:
    virtual Task<std::optional<GroupTransition>> RunAsyncInternal(std::vector<int> stateStack,
                                                                  CancellationToken token) = 0;

private:
    using PageRef = engine::Handle<PageViewBase>;
    Task<PageRef> NavigateAsync(PageType type, AnyModel dataContext, CancellationToken token);
    Task<PageRef> ShowPageAsync(Task<PageRef> before, PageType type, AnyModel dataContext, CancellationToken token);
    Task<> DisposePageAsync(std::string newGroupKey);
    std::optional<CancellationTokenSource> _lastCts;
    Task<PageRef> _lastNavigation;
};

class StateMachinePageNavigatorBase : public PageNavigatorBase {
public:
    // The first one is where the group begins; 0 is its end.
    void AddState(int stateId, StateMachine::TransitionFunc transition) { _sm.Add(stateId, std::move(transition)); }

    // The body of a state. A page of this type that is shown already stays as it is. The function takes the page and
    // gives its Transition.
    template <class TPage, class F>
    Task<TransitionKey> RunAsync(AnyModel dataContext, F transition, CancellationToken token,
                                 std::optional<int> stateId = {}) {
        const auto self = shared_from_this();
        engine::Handle<TPage> page = dynamic_cast<TPage*>(CurrentPage.Get());
        if (!page) page = co_await NavigateAsync<TPage>(dataContext, token);
        if (page) co_await page->ChangeStateAsync(stateId);
        if (!page) throw Cancelled{};
        Transition either = transition(*page);
        either += GetCommonTransition(dataContext);
        co_return co_await either.Transit(token);
    }
    using PageNavigatorBase::RunAsync;

protected:
    virtual void Initialize() = 0;                                          // adds the states
    virtual Transition GetCommonTransition(const AnyModel&) { return {}; }  // what ends any state of the group
    // Where the group begins, given the saved stack of states; empty: in its first state.
    virtual std::vector<int> GetInitialState(std::vector<int> stateStack) { return stateStack; }

private:
    Task<std::optional<GroupTransition>> RunAsyncInternal(std::vector<int> stateStack,
                                                          CancellationToken token) override;
    StateMachine _sm;
};

template <class TGroupModel>
class GroupModelStateMachinePageNavigatorBase : public StateMachinePageNavigatorBase {
public:
    explicit GroupModelStateMachinePageNavigatorBase(std::shared_ptr<TGroupModel> model)
        : GroupModel(std::move(model)) {}
    const std::shared_ptr<TGroupModel> GroupModel;
};

}  // namespace pelmora
