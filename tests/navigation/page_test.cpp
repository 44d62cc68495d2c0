#include "game.h"

namespace pelmora {
namespace {

// What the navigation tells, in one line: event, page and the groups of a change.
struct Log {
    explicit Log(Game& game) {
        auto& navigator = game.Scene->GroupNavigator;
        const std::pair<const IPageNavigatorBase::Event*, const char*> events[] = {
            {&navigator.PageDisposing, "disposing"},       {&navigator.PageNavigatingTo, "leaving"},
            {&navigator.PageDestroying, "destroying"},     {&navigator.PageNavigatedFrom, "arrived"},
            {&navigator.PageDataContextChanged, "filled"}, {&navigator.PageLoaded, "loaded"}};
        for (const auto& [event, name] : events)
            scope += event->Subscribe([this, name = name](NavigationEventArgs args) {
                text += std::string(name) + " " + NameOf(args.Page.Get());
                if (args.IsGroupNavigation()) text += " " + args.OldGroupKey + ">" + args.NewGroupKey;
                text += "; ";
                return CompletedTask();
            });
    }
    std::string text;
    Scope scope;
};

TEST(Pages, TellEachStepOfAChange) {
    Game game;
    Log log(game);
    game.Page()->NavigateTo(2);
    game.Wait();
    EXPECT_EQ(log.text,
              "disposing FirstPage; leaving FirstPage; destroying FirstPage; "
              "arrived SecondPage; filled SecondPage; loaded SecondPage; ");
    EXPECT_EQ(game.Engine.Canvas().GetComponentsInChildren<PageViewBase>(true).size(), 1u);
    log.text.clear();
    game.Page()->NavigateTo(TransitionKey("Two"));
    game.Wait();
    EXPECT_EQ(log.text,
              "disposing SecondPage One>Two; leaving SecondPage One>Two; destroying -; "
              "arrived FirstPage One>Two; filled FirstPage One>Two; loaded FirstPage One>Two; ");
    log.text.clear();
    game.Page()->NavigateTo(TransitionKey::GroupBack());  // to the page that was left
    game.Wait();
    EXPECT_EQ(NameOf(game.Page()), "SecondPage");
}

TEST(Pages, CanBeLookedAtAlone) {
    Game game("Two", 2);
    EXPECT_EQ(game.Scene->GroupNavigator.CurrentGroupKey(), "Two");
    EXPECT_EQ(NameOf(game.Page()), "SecondPage");
}

TEST(Pages, AFailureWhileTheOldOneLeavesKeepsNoSecondPage) {
    Game game;
    auto& navigator = game.Scene->GroupNavigator;
    auto failing = navigator.PageDestroying.Subscribe([](const NavigationEventArgs&) -> Task<> {
        throw std::runtime_error("as wanted");
        co_return;
    });
    game.Page()->NavigateTo(2);
    game.Wait(12);
    failing.Dispose();
    game.Wait();
    EXPECT_EQ(game.Engine.Canvas().GetComponentsInChildren<PageViewBase>(true).size(), 1u);
    EXPECT_EQ(NameOf(game.Page()), "FirstPage");  // the group has begun anew
    EXPECT_EQ(game.Scene->DialogManager.CurrentDialog()->Name, "ErrorDialog");
}

}  // namespace
}  // namespace pelmora
