// A group of pages; the number of its state shows each.
#pragma once
#include "navigation/page_navigator.h"

namespace pelmora {

template <class... TPages>
struct PagesNavigator final : GroupModelStateMachinePageNavigatorBase<BindableBase> {
    using GroupModelStateMachinePageNavigatorBase::GroupModelStateMachinePageNavigatorBase;
    void Initialize() override {
        int state = 0;
        (AddState(++state, Shows<TPages>()), ...);
    }

private:
    template <class TPage>
    StateMachine::TransitionFunc Shows() {
        return [this](CancellationToken token) {
            return RunAsync<TPage>(
                GroupModel,
                [](TPage& page) {
                    Transition transition;
                    transition.Item([&page](CancellationToken left) { return page.AwaitNavigatedTo(left); },
                                    [](TransitionKey key) { return key; });
                    return transition;
                },
                std::move(token));
        };
    }
};

}  // namespace pelmora
