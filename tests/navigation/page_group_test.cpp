#include <gtest/gtest.h>

#include "navigation/page_group_navigator.h"

namespace pelmora {
namespace {

using Next = std::optional<GroupTransition>;

// Groups whose runs the test ends itself.
struct Groups {
    struct Model {
        std::string Group;
    };
    struct Navigator final : IPageNavigatorBase {
        Navigator(Groups& groups, std::string group) : groups(groups), group(std::move(group)) {}
        Task<Next> RunAsync(std::vector<int>, CancellationToken token) override {
            groups.runs.push_back(group);
            if (groups.failing == group) throw std::runtime_error("as wanted");
            groups.running++;
            const auto cancelled = Register(token, end);
            co_await end.Task().NoThrow();
            groups.running--;
            co_return end.Task().Result();
        }
        Groups& groups;
        const std::string group;
        const TaskSource<Next> end;
    };

    Groups() {
        for (const std::string name : {"A", "B", "C"})
            all.Add({name, [name] { return std::any(std::make_shared<Model>(Model{name})); },
                     [this, name](const std::any& model) {
                         models.push_back(std::any_cast<std::shared_ptr<Model>>(model));
                         return current = std::make_shared<Navigator>(*this, name);
                     }});
        all.Start(life.Token());
        scheduler.Tick();
    }
    ~Groups() { life.Cancel(); }
    void End(Next next) {
        const auto ending = current;
        ending->end.TrySetResult(std::move(next));
        for (int i = 0; i < 3; i++) scheduler.Tick();
    }
    std::string Runs() const {
        std::string names;
        for (const auto& run : runs) names += run;
        return names;
    }

    Scheduler scheduler;
    CancellationTokenSource life;
    PageGroupNavigator all;
    std::vector<std::string> runs;
    std::vector<std::shared_ptr<Model>> models;
    std::shared_ptr<Navigator> current;
    std::string failing;
    int running = 0;
};

TEST(PageGroups, LeadToTheNextOneAndBackTheWayThePlayerCame) {
    Groups g;
    g.End(GroupTransition{"B"});
    g.End(GroupTransition{"C"});
    g.End(GroupTransition{"C"});  // anew, without a step to come back to
    g.End(Next{});
    EXPECT_EQ(g.Runs(), "ABCCB");
    EXPECT_EQ(g.models[4], g.models[1]);
    g.End(GroupTransition{});
    g.End(Next{});  // there is nothing before the first one
    EXPECT_EQ(g.Runs(), "ABCCBAA");
    EXPECT_EQ(g.models[5], g.models[0]);
    EXPECT_NE(g.models[6], g.models[0]);
}

TEST(PageGroups, AFailureLeadsWhereWhoeverHearsOfItWants) {
    using enum NavigationFailbackMethod;
    const std::pair<NavigationFailbackMethod, std::string> cases[] = {
        {ReloadPage, "ABCC"}, {Back, "ABCB"}, {Reset, "ABCA"}, {NavigateTo, "ABCB"}};
    for (const auto& [method, runs] : cases) {
        Groups g;
        int told = 0;
        const auto errors = g.all.Error.Subscribe([&, method = method](NavigationErrorArg& error) {
            told++;
            EXPECT_EQ(error.Key, "C");
            g.failing.clear();
            error.FailbackMethod = method;
            error.FailbackNavigateKey = "B";
        });
        g.End(GroupTransition{"B"});
        g.failing = "C";
        g.End(GroupTransition{"C"});
        for (int i = 0; i < 3; i++) g.scheduler.Tick();
        EXPECT_EQ(g.Runs(), runs) << int(method);
        EXPECT_EQ(told, 1);
    }
}

TEST(PageGroups, OneThatAlwaysFailsLeavesTheProgramRunning) {
    Groups g;
    g.failing = "A";
    g.End(GroupTransition{"A"});
    const auto before = g.runs.size();
    for (int i = 0; i < 10; i++) g.scheduler.Tick();
    EXPECT_LE(g.runs.size() - before, 10u);
    EXPECT_GE(g.runs.size() - before, 3u);
}

TEST(PageGroups, RequestsWaitForEachOther) {
    Groups g;
    const auto first = g.all.NavigateAsync("B"), second = g.all.NavigateAsync("C"), unknown = g.all.NavigateAsync("D");
    for (int i = 0; i < 5; i++) g.scheduler.Tick();
    EXPECT_EQ(g.running, 0);  // stopped for the group that isn't there
    EXPECT_EQ(g.all.CurrentGroupKey(), "C");
    EXPECT_FALSE(first.Exception() || second.Exception());
    EXPECT_THROW(unknown.Result(), NavigationUnrecoverableException);
    (void)g.all.NavigateAsync("B");
    for (int i = 0; i < 5; i++) g.scheduler.Tick();
    EXPECT_EQ(g.running, 1);
    g.life.Cancel();
    EXPECT_EQ(g.running, 0);
    EXPECT_TRUE(g.all.NavigateAsync("A").IsCanceled());
}

}  // namespace
}  // namespace pelmora
