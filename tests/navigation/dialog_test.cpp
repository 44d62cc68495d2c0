#include "app/shell/current_dialog_group.h"
#include "base/format_exception.h"
#include "engine/input.h"
#include "game.h"
#include "navigation/dialog_group.h"
#include "storage/resource_loader_exception.h"
#include "storage/storage.h"
#include "texts/terms/common.h"
#include "ui/content_cache.h"

namespace pelmora {
namespace {

struct PriceDialogModel : BindableBase {
    int32_t Price = 30;
};
class PriceDialog final : public Dialog<PriceDialogModel, int32_t> {
    Part<engine::Text> _price{this, "price"};
    Part<CommonButton> _pay{this, "pay"};
    void Bind(PriceDialogModel& model) override {
        Show(_price, model.Price);
        CloseOn(_pay, model.Price);
    }
};
REGISTER_VIEW(PriceDialog, "Dialogs/PriceDialog");

struct NoteDialogModel : BindableBase {};
class NoteDialog final : public Dialog<NoteDialogModel> {
    bool HasFadeIn() const override { return false; }
    void Bind(NoteDialogModel&) override {}
};
REGISTER_VIEW(NoteDialog, "Dialogs/NoteDialog");

struct Dialogs : Game {
    Dialogs() {
        Write(
            "Dialogs/PriceDialog",
            R"(<Dialog><text name="price"/><Buttons><CloseButton/><MainButton name="pay" pad="A"/></Buttons></Dialog>)");
    }
    template <class T = int32_t>
    Task<T> Show(CancellationToken token = {}, DialogCreationOptions options = {}) {
        return ShowAsync<T>(GetDialogGroup(), std::make_shared<PriceDialogModel>(), std::move(token),
                            std::move(options));
    }
    DialogBase* Top() { return Scene->DialogManager.CurrentDialog(); }
    engine::SceneObject& Button(const char* name) { return *Top()->Object().FindDeep(name); }
    size_t Count() { return Engine.Canvas().GetComponentsInChildren<DialogBase>(true).size(); }
};

TEST(Dialogs, AnswerHoweverTheyAreClosed) {
    using enum engine::Control;
    const std::tuple<const char*, std::function<void(Dialogs&)>, int32_t> ways[] = {
        {"touch", [](Dialogs& d) { d.Tap(d.Button("pay")); }, 30},
        {"pad", [](Dialogs& d) { d.Press(PadA); }, 30},
        {"close button", [](Dialogs& d) { d.Tap(d.Button("close")); }, 0},
        {"keyboard", [](Dialogs& d) { d.Press(C); }, 0},
        {"back key", [](Dialogs& d) { d.Press(Escape); }, 0}};
    Dialogs d;
    for (const auto& [name, close, answer] : ways) {
        const auto shown = d.Show();
        d.Wait();
        close(d);
        EXPECT_FALSE(d.Top()) << name;  // in the same tick; it only has to fade away
        d.Wait();
        ASSERT_TRUE(shown.IsCompleted()) << name;
        EXPECT_EQ(shown.Result(), answer) << name;
        EXPECT_EQ(d.Count(), 0u) << name;
    }
    const auto other = d.Show<bool>();  // somebody who expects another kind of answer
    d.Wait();
    d.Tap(d.Button("pay"));
    d.Wait();
    EXPECT_FALSE(other.Result());
}

TEST(Dialogs, RunOneFlowAtATime) {
    Dialogs d;
    const auto shown = d.Show();
    d.Wait();
    auto& dialog = *d.Top();
    auto& pay = *d.Button("pay").GetComponent<engine::Button>();

    const auto above = d.Show();
    pay.Press();  // a second press in the tick of the first
    d.Wait();
    d.Tap(d.Button("close"));
    d.Press(engine::Control::Escape);  // while the upper dialog fades away
    d.Wait();
    ASSERT_TRUE(above.IsCompleted());
    ASSERT_FALSE(shown.IsCompleted());

    const TaskSource<> flow;
    dialog.RunFlow(flow.Task());
    d.Tap(pay.Object());
    d.Press(engine::Control::PadA);
    d.Press(engine::Control::Escape);
    d.Wait();
    ASSERT_FALSE(shown.IsCompleted());

    flow.TrySetCanceled();
    d.Tap(pay.Object());
    d.Wait();
    ASSERT_TRUE(shown.IsCompleted());
    EXPECT_EQ(shown.Result(), 30);
}

TEST(Dialogs, EndWithTheirTokenAndTheirPage) {
    for (const int ticks : {0, 3, 12, 40}) {  // made, fading in, nearly there, open
        Dialogs d;
        CancellationTokenSource token;
        const auto one = d.Show(token.Token()), two = d.Show();
        d.Wait(ticks);
        token.Cancel();
        d.Wait();
        EXPECT_TRUE(one.IsCanceled()) << ticks;
        EXPECT_FALSE(two.IsCompleted()) << ticks;
        d.Page()->NavigateTo(2);
        d.Wait();
        EXPECT_TRUE(two.IsCanceled()) << ticks;
        EXPECT_EQ(d.Count(), 0u) << ticks;
    }
    EXPECT_TRUE(ShowAsync(DialogGroupRef(), "nobody sees it").IsCanceled());
}

TEST(Dialogs, TheBackKeyClosesTheTopOneOrNone) {
    Dialogs d;
    int toBackground = 0;
    const auto background = d.Engine.Device().MoveToBackground().Subscribe([&] { toBackground++; });
    const auto back = [&] {
        d.Press(engine::Control::Escape);
        d.Wait();
        return d.Count();
    };
    const auto high = d.Scene->DialogManager.Create(d.Scene->UpperPanel(), d.Scene->UpperPanel(), {}, 10);
    ShowAsync(high, "above all").FireAndForget();
    (void)d.Show();
    (void)d.Show({}, {.CanCloseExternally = false});
    d.Wait();
    EXPECT_EQ(d.Top()->Name, "CommonDialog");
    EXPECT_EQ(back(), 2u);
    EXPECT_EQ(back(), 2u);  // shielded
    d.Top()->Close();
    d.Wait();
    EXPECT_EQ(back(), 0u);
    back();
    EXPECT_EQ(toBackground, 0);  // a desktop's window stays where it is
    d.Engine.Device().HasBackKey = true;
    back();
    EXPECT_EQ(toBackground, 1);
}

// Before its text is there, the buttons of a question are not yet what they will be.
TEST(Dialogs, TakeAnswersFromTheTickInWhichTheyAreFilled) {
    using enum engine::Control;
    const std::tuple<engine::Control, CommonDialogMode, bool> presses[] = {{Return, CommonDialogMode::OkCancel, true},
                                                                           {PadA, CommonDialogMode::OkCancel, true},
                                                                           {PadB, CommonDialogMode::OkCancel, false},
                                                                           {Return, CommonDialogMode::Ok, false}};
    for (const auto& [key, mode, answer] : presses) {
        SCOPED_TRACE(NameOf(key));
        Dialogs d;
        const auto shown = ShowAsync(GetDialogGroup(), "Go on?", mode);
        for (int press = 0; press < 2; press++) d.Press(key);
        ASSERT_TRUE(d.Top() && !d.Top()->DataContext());
        while (!d.Top()->DataContext()) d.Wait(1);
        d.Press(key);
        EXPECT_FALSE(d.Top());
        d.Wait();
        ASSERT_TRUE(shown.IsCompleted());
        EXPECT_EQ(shown.Result(), answer);
    }
}

TEST(Dialogs, NeedNoTitle) {
    Dialogs d;
    d.Write("Dialogs/CommonDialog", R"(<group with="canvas-group"><text name="description"/><CloseButton/>
        <PlainButton name="negative"/><MainButton name="positive"/></group>)");
    ShowAsync(GetDialogGroup(), "Good morning!").FireAndForget();
    d.Wait();
    EXPECT_EQ(d.Button("description").GetComponent<engine::Text>()->GetText(), "Good morning!");
}

TEST(Dialogs, CloseOneAfterTheOtherAtTwoQuickPressesButNotByTheBackKeyWhileOneFadesIn) {
    for (const auto& [key, left] : {std::pair{engine::Control::C, 0u}, {engine::Control::Escape, 1u}}) {
        Dialogs d;
        (void)d.Show();
        d.Wait();
        (void)d.Show();
        d.Wait(12);  // it still fades in
        for (int press = 0; press < 2; press++) {
            d.Press(key);
            d.Wait(6);
        }
        d.Wait();
        EXPECT_EQ(d.Count(), left) << NameOf(key);
    }
}

TEST(Dialogs, TellEachStepAndCloseGentlyWithTheEasingToken) {
    const std::pair<int, const char*> cases[] = {
        {40, "showing changing loaded closing "}, {10, "showing changing closing "}, {2, "showing closing changing "}};
    for (const auto& [ticks, steps] : cases) {
        Dialogs d;
        std::string log;
        Scope scope;
        scope += GetDialogGroup()->DialogShowing().Subscribe([&](const DialogEventArgs& e) {
            log += "showing ";
            scope += e.Dialog.DataContextChanging().Subscribe([&] { log += "changing "; });
            scope += e.Dialog.Loaded().Subscribe([&] { log += "loaded "; });
        });
        scope += GetDialogGroup()->DialogClosing().Subscribe([&](const DialogEventArgs&) { log += "closing "; });
        CancellationTokenSource easing;
        const auto shown = d.Show({}, {.EasingToken = easing.Token()});
        d.Wait(ticks);
        easing.Cancel();
        EXPECT_FALSE(shown.IsCompleted()) << ticks;
        d.Wait();
        EXPECT_EQ(shown.Status(), TaskStatus::Completed) << ticks;
        EXPECT_EQ(log, steps);
        EXPECT_EQ(d.Count(), 0u) << ticks;
    }
}

TEST(Dialogs, WaitForTheirAnimatorBehindALoadingIndicator) {
    Dialogs d;
    d.Write("Dialogs/PriceDialog", R"(<group with="canvas-group animator"><state name="BackgroundFadeIn" seconds="1"/>
        <group name="Container"><group name="Loading"/></group>
        <Window title="Price"><text name="price"/><MainButton name="pay"/></Window></group>)");
    (void)d.Show({}, {.AnimationPatternId = 3});
    EXPECT_EQ(d.Top()->GetComponent<engine::Animator>()->GetInteger("PatternId"), 3);
    const engine::Handle<engine::Animator> indicator = d.Button("Loading").GetComponentInChildren<engine::Animator>();
    d.Wait(55);
    EXPECT_FALSE(d.Top()->DataContext());
    d.Wait(15);
    EXPECT_TRUE(d.Top()->DataContext());
    ASSERT_TRUE(indicator);
    EXPECT_EQ(indicator->CurrentState()->Name, "Hide");
    d.Wait();
    EXPECT_FALSE(indicator);
    EXPECT_TRUE(d.Top()->IsLoaded());
}

TEST(Dialogs, ThatDoNotFadeInAreFilledWhileTheirShadeComes) {
    Dialogs d;
    d.Write("Dialogs/NoteDialog", "<Dialog/>");
    ShowAsync(GetDialogGroup(), std::make_shared<NoteDialogModel>()).FireAndForget();
    d.Wait(2);
    EXPECT_TRUE(d.Top()->DataContext());
    EXPECT_FALSE(d.Top()->IsLoaded());
    d.Wait();
    EXPECT_TRUE(d.Top()->IsLoaded());
}

TEST(PadGuide, StandsBeforeWhatIsInTheButtonsRow) {
    Game game;
    game.Engine.Input().SetPads({"Pad"});
    game.Wait(1);
    game.Write(
        "Key",
        R"(<image with="row button common-button" at="center" size="300 44" pad="X"><group name="face"/></image>)");
    const auto& key = CreateView("Key", game.Scene->UpperPanel());
    game.Wait(2);
    EXPECT_EQ(key.FindDeep("face")->Rect()->WorldRect().x - key.Rect()->WorldRect().x, 44);
}

TEST(Dialogs, FromACacheAreShownAgainAsNew) {
    Dialogs d;
    ContentCacheMap cache(d.Scene->UpperPanel());
    for (const int32_t price : {30, 45}) {
        auto& dialog = DialogBase::Create("PriceDialog", cache.CacheLayer, 0, &cache);
        EXPECT_EQ(GetResult<int32_t>(dialog), 0);
        const auto model = std::make_shared<PriceDialogModel>();
        model->Price = price;
        const auto shown = dialog.ShowAsync(model, {});
        d.Wait();
        EXPECT_TRUE(dialog.IsLoaded() && !shown.IsCompleted());
        d.Tap(*dialog.Object().FindDeep("pay"));
        d.Wait();
        EXPECT_TRUE(shown.IsCompleted());
        EXPECT_EQ(GetResult<int32_t>(dialog), price);
        dialog.OnReleasing();
        cache.ReleaseContent("Dialogs/PriceDialog", dialog.Object());
    }
    EXPECT_EQ(d.Count(), 1u);
}

struct UnknownViewModel : BindableBase {};

TEST(Dialogs, AreFoundByTheNameOfTheirModel) {
    const std::pair<const char*, const char*> names[] = {{"Foo", "FooDialog"},
                                                         {"ErrorDialogModel", "ErrorDialog"},
                                                         {"ItemViewModelContentModel", "ItemDialog"},
                                                         {"ViewModelListViewModel", "ListDialog"},
                                                         {"ViewModelList", "ViewModelListDialog"},
                                                         {"FooDialogModelViewModel", "FooDialogModelDialog"}};
    for (const auto& [model, dialog] : names) EXPECT_EQ(DialogGroup::FilterName(model), dialog);
    Dialogs d;
    ShowAsync(GetDialogGroup(), std::make_shared<UnknownViewModel>()).FireAndForget();
    d.Wait();
    EXPECT_EQ(engine::Part<engine::Text>(d.Top()->Object(), "title").GetText(), "UnknownViewModel");
}

TEST(Dialogs, ErrorsWaitForEachOtherAndLeadToTheTitle) {
    Dialogs d;
    d.Page()->NavigateTo(TransitionKey("Two"));
    d.Wait();
    const auto fail = [&](auto error) { d.Engine.ReportUnhandledException(std::make_exception_ptr(error)); };
    const auto told = [&] { return engine::Part<engine::Text>(d.Top()->Object(), "description").GetText(); };
    fail(TimeoutException("try again"));
    fail(ResourceLoaderException("no such file", "http://x/a"));
    fail(FileNotFoundException("a"));
    fail(FileNotFoundException("b"));  // nothing new for the player
    fail(std::runtime_error("c"));
    d.Wait();
    EXPECT_EQ(d.Count(), 1u);
    EXPECT_EQ(told(), TermDefinition::Common::IOErrorMessage());
    bool isDeleted = false;
    d.Scene->Errors().HasStoredRun = [] { return true; };
    d.Scene->Errors().DeleteStoredRun = [&] { isDeleted = true; };
    d.Tap(d.Button("close"));
    d.Wait();
    EXPECT_EQ(told(), TermDefinition::Common::UnexpectedErrorMessage());
    EXPECT_EQ(d.Scene->GroupNavigator.CurrentGroupKey(), "One");
    d.Tap(d.Button("close"));
    d.Wait();
    d.Tap(d.Button("positive"));
    d.Wait();
    EXPECT_TRUE(isDeleted);
    EXPECT_EQ(d.Count(), 0u);
}

TEST(Dialogs, ErrorsWithoutAMessageAreNotToldButMayLeadToTheTitle) {
    Dialogs d;
    d.Page()->NavigateTo(TransitionKey("Two"));
    d.Wait();
    const auto placeAfter = [&](const std::exception_ptr& error) {
        d.Engine.ReportUnhandledException(error);
        d.Wait();
        EXPECT_EQ(d.Count(), 0u);
        return d.Scene->GroupNavigator.CurrentGroupKey();
    };
    std::exception_ptr damagedAnswer;
    try {
        throw FormatException("{");
    } catch (...) {
        try {
            std::throw_with_nested(HttpClientException("", "", HttpClientExceptionType::Others, false));
        } catch (...) {
            damagedAnswer = std::current_exception();
        }
    }
    EXPECT_EQ(placeAfter(damagedAnswer), "Two");
    EXPECT_EQ(placeAfter(std::make_exception_ptr(ApplicationException(ApplicationErrorType::Logout, ""))), "One");
}

}  // namespace
}  // namespace pelmora
