#include "engine/assets.h"
#include "game.h"
#include "ui/view_registry.h"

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

// ── pages that stay or are cached

struct StayingPage final : PageViewBase {};
struct CachedPage final : PageViewBase, ICacheablePage {
    void OnCaching() override { log += "caching "; }
    void OnCached() override { log += "cached "; }
    void OnRecycled() override { log += "recycled "; }
    std::string log;
};
struct StubbornPage final : PageViewBase {
    Task<> DisposeAsync() override {
        co_await DelayFrame(2);
        if (isCancelled) throw Cancelled{};
        throw std::runtime_error("as wanted");
    }
    bool isCancelled = true;
};
REGISTER_VIEW(StayingPage, "Pages/StayingPage");
REGISTER_VIEW(CachedPage, "Pages/CachedPage");
REGISTER_VIEW(StubbornPage, "Pages/StubbornPage");

// Shows the pages that the test asks for.
struct ByHand : Game {
    struct Navigator final : StateMachinePageNavigatorBase {
        void Initialize() override {
            for (const int state : {1, 2})
                AddState(state, [state](CancellationToken) {
                    return FromResult(TransitionKey("From" + std::to_string(state)));
                });
        }
        std::vector<int> GetInitialState(std::vector<int>) override { return {2}; }
    };
    ByHand() {
        for (const std::string page : {"Staying", "Cached", "Stubborn"}) Write("Pages/" + page + "Page", "<group/>");
        navigator->MainScene = *Scene;
    }
    template <class TPage>
    engine::Handle<TPage> Show(AnyModel model = std::make_shared<BindableBase>()) {
        const auto shown = navigator->NavigateAsync<TPage>(std::move(model), {});
        Wait();
        EXPECT_EQ(shown.Status(), TaskStatus::Completed);
        return shown.IsCompleted() ? shown.Result() : nullptr;
    }
    const std::shared_ptr<Navigator> navigator = std::make_shared<Navigator>();
};

TEST(Pages, StayAreCachedOrAreMadeAnewByTheirClass) {
    ByHand game;
    const auto model = std::make_shared<BindableBase>();
    const auto first = game.Show<FirstPage>();
    game.Show<FirstPage>();
    EXPECT_FALSE(first);

    const auto staying = game.Show<StayingPage>();
    EXPECT_EQ(game.Show<StayingPage>(model).Get(), staying.Get());
    EXPECT_EQ(staying->DataContext(), model);

    const auto cached = game.Show<CachedPage>();
    EXPECT_FALSE(staying);
    game.Show<StayingPage>();
    ASSERT_TRUE(cached);
    EXPECT_FALSE(cached->Object().IsActive() || cached->DataContext());
    EXPECT_EQ(game.Show<CachedPage>(model).Get(), cached.Get());
    EXPECT_TRUE(cached->Object().IsActive());
    EXPECT_EQ(cached->DataContext(), model);
    EXPECT_EQ(cached->log, "caching cached recycled ");
    EXPECT_EQ(game.Engine.Canvas().GetComponentsInChildren<PageViewBase>(true).size(), 1u);
}

TEST(Pages, AFailingDisposeIsToldAndTheChangeGoesOn) {
    ByHand game;
    const auto page = game.Show<StubbornPage>();
    std::string log;
    Scope scope;
    scope += game.navigator->Error.Subscribe([&](NavigationErrorArg& error) { log += "error in " + error.Key; });
    game.Show<StubbornPage>();  // the same page stays
    page->isCancelled = false;
    scope += game.Scene->Navigating().Subscribe([&](const PageType& type) { log += ", to " + type.Name; });
    game.Engine.Assets().TakeUnloadRequest();
    EXPECT_TRUE(game.Show<SecondPage>());
    EXPECT_EQ(log, "error in One, to SecondPage");
    EXPECT_TRUE(game.Engine.Assets().TakeUnloadRequest());
}

TEST(Pages, AGroupMayChooseItsFirstState) {
    ByHand game;
    const auto run = game.navigator->RunAsync({1}, {});
    game.Wait();
    ASSERT_TRUE(run.IsCompleted());
    EXPECT_EQ(run.Result()->Key, "From2");
}

TEST(Pages, FadeByTheirAnimatorFirstAndPauseAfterFadingOut) {
    ByHand game;
    game.Write("Pages/StayingPage", R"(<group with="canvas-group animator">
        <state name="ForegroundFadeIn" seconds="1"/><state name="ForegroundFadeOut" seconds="0.5"/></group>)");
    const auto page = game.Show<StayingPage>();
    const float& alpha = page->GetComponent<engine::CanvasGroup>()->Alpha;
    const auto fadedIn = ToFirstTask(page->ForegroundFadedIn());
    EXPECT_EQ(alpha, 0);
    game.Wait(60);
    EXPECT_EQ(alpha, 1);
    EXPECT_EQ(fadedIn.Status(), TaskStatus::Completed);

    const auto fadeOut = page->FadeForegroundAsync(false);
    game.Wait(29);
    EXPECT_EQ(alpha, 1);
    game.Wait(20);
    EXPECT_EQ(alpha, 0);
    EXPECT_FALSE(fadeOut.IsCompleted());
    game.Wait(10);
    EXPECT_TRUE(fadeOut.IsCompleted());
}

TEST(Pages, TooManyOfOneClassAreWarnedOfAndListedAtExit) {
    const auto leaks = [] {
        std::ostringstream log;
        {
            const OnExitBehaviour exit(log);
        }
        return log.str();
    };
    {
        Game game;
        testing::internal::CaptureStderr();
        for (int i = 0; i < 2; i++) CreateView("Pages/FirstPage", game.Engine.Canvas());
        EXPECT_EQ(testing::internal::GetCapturedStderr(), "FirstPageが同時に3個作られています!\n");
        EXPECT_EQ(leaks(), "on exit\nleaky objects:\nFirstPage: 3\n");
    }
    EXPECT_EQ(leaks(), "");
}

}  // namespace
}  // namespace pelmora
