#include "drama/help_manager.h"

#include "app/shell/current_dialog_group.h"
#include "drama/help_ids.h"
#include "drama/tips_dialog.h"
#include "drama/views.h"
#include "game.h"
#include "gamemodels/read_models.h"
#include "navigation/dialog_group.h"
#include "ui/widgets.h"

namespace pelmora {
namespace {

using enum engine::Control;

struct Help : Game {
    HelpManager& Manager() { return Scene->HelpManager(); }
    // What the player reads now; empty: nothing.
    std::string Shown() {
        const auto* dialog = Scene->DialogManager.CurrentDialog();
        return dialog ? dialog->Object().FindDeep("title")->GetComponent<engine::Text>()->GetText() : "";
    }
    template <class Start>
    auto After(Start start) {
        auto task = start();
        Wait(60);
        return task;
    }
    Task<> Play(int32_t id) {
        return After([&] { return Manager().PlayHelpAsync(id); });
    }
};

TEST(Help, ComesOnceAlsoAfterARestart) {
    Help game;
    EXPECT_TRUE(game.Manager().ExistsHelp(HelpIdGetter::TrapFired));
    const auto played = game.Play(HelpIdGetter::TrapFired);
    EXPECT_EQ(game.Shown(), "Traps");
    EXPECT_FALSE(played.IsCompleted());
    game.Press(PadA, 30);
    EXPECT_TRUE(played.IsCompleted());
    EXPECT_FALSE(game.Manager().ExistsHelp(HelpIdGetter::TrapFired));
    EXPECT_TRUE(game.Play(HelpIdGetter::TrapFired).IsCompleted());
    EXPECT_TRUE(game.Play(123456).IsCompleted());  // no such advice
    EXPECT_EQ(game.Shown(), "");

    game.Scene->GameModel.LoadSyncResult();  // what is on the disk
    EXPECT_FALSE(game.Manager().ExistsHelp(HelpIdGetter::TrapFired));
    const auto forced = game.After([&] { return game.Manager().ForcePlayHelpAsync(HelpIdGetter::TrapFired); });
    EXPECT_EQ(game.Shown(), "Traps");
    game.Press(PadA, 30);
    EXPECT_TRUE(forced.IsCompleted());
    EXPECT_EQ(game.Scene->GameModel.Repository->ReadTips.Count(), 1) << "the progress grows with every reading";
}

TEST(Help, IsNotPutAwayByWhatWasPressedForAFight) {
    Help game;
    game.Manager().PlayHelpAsync(HelpIdGetter::PlayerHpAlert).FireAndForget();
    for (int i = 0; i < 10; i++) game.Press(PadA, 2);
    EXPECT_EQ(game.Shown(), "Low HP");
    game.Wait();
    game.Press(PadA, 30);
    EXPECT_EQ(game.Shown(), "");
}

TEST(Help, LiesBelowAWindowThatOpensAfterIt) {
    Help game;
    game.Play(HelpIdGetter::TrapFired).FireAndForget();
    ShowAsync(GetDialogGroup(), "Bread is ready.").FireAndForget();
    game.Wait(60);
    const auto* window = game.Scene->DialogManager.CurrentDialog();  // the one that the back key closes
    EXPECT_TRUE(game.Engine.Events().IsOnTop(window->Object()));
    game.Press(PadA, 30);
    EXPECT_EQ(game.Shown(), "Traps");
}

TEST(Help, StaysAwayWhereNobodyReadsIt) {
    Help game;
    game.Manager().IsOn = false;
    EXPECT_FALSE(game.Manager().ExistsHelp(HelpIdGetter::TrapFired));
    EXPECT_TRUE(game.Play(HelpIdGetter::TrapFired).IsCompleted());
    EXPECT_EQ(game.Shown(), "");
    game.Manager().IsOn = true;
    EXPECT_TRUE(game.Manager().ExistsHelp(HelpIdGetter::TrapFired));
}

TEST(Help, ThatCanBeSuppressedAsksAgainUntilItIs) {
    constexpr int32_t id = HelpIdGetter::NotesOnStartDungeonFromCheckpoint;
    const struct {
        bool suppresses;
        engine::Control button;
        bool goesOn, comesAgain;
    } cases[] = {
        {false, PadB, false, true}, {true, PadB, false, true}, {false, PadA, true, true}, {true, PadA, true, false}};
    Help game;
    for (const auto& c : cases) {
        const auto asked = game.After([&] { return game.Manager().PlaySuppressibleTipsAsync(id, true); });
        if (c.suppresses) game.Tap(*game.Scene->DialogManager.CurrentDialog()->Object().FindDeep("suppress"));
        game.Press(c.button, 30);
        ASSERT_TRUE(asked.IsCompleted());
        EXPECT_EQ(asked.Result(), c.goesOn);
        EXPECT_EQ(game.Manager().ExistsHelp(id), c.comesAgain);
    }
    EXPECT_TRUE(game.After([&] { return game.Manager().PlaySuppressibleTipsAsync(id, true); }).Result());
}

TEST(Help, ImagesShowTheirPictureAndTheirWords) {
    Help game;
    ShowAsync(GetDialogGroup(), std::make_shared<ImageDialogModel>("A trophy!", 1)).FireAndForget();
    game.Wait(60);
    const auto& dialog = game.Scene->DialogManager.CurrentDialog()->Object();
    EXPECT_EQ(dialog.FindDeep("description")->GetComponent<engine::Text>()->GetText(), "A trophy!");
    EXPECT_TRUE(dialog.FindDeep("picture")->IsActive());
}

TEST(TutorialNavigation, FramesAButtonAndSaysWhyOnTheSideOfTheHand) {
    Game game;
    auto& key = *game.Engine.Templates().Create("RoundKey", game.Scene->UpperPanel()).GetComponent<ButtonBase>();
    const auto part = [&](const char* name) { return key.Object().FindDeep(name); };
    key.SetNavigation(ITutorialNavigation::NavigationType::Circle, false, "ここをひらこう");
    game.Wait(2);
    EXPECT_TRUE(part("circle")->IsActive());
    EXPECT_FALSE(part("square")->IsActive());
    const auto distances = [&] {  // of the balloon's edges from the key's
        const auto balloon = part("guide")->Rect()->WorldRect(), own = key.Object().Rect()->WorldRect();
        return std::pair(balloon.x - own.x, balloon.Right() - own.Right());
    };
    EXPECT_EQ(distances().first, 20);
    key.SetNavigationLayout(true);
    game.Wait(2);
    EXPECT_EQ(distances().second, 20);
    key.CancelNavigation();
    EXPECT_FALSE(part("guide") && part("guide")->IsAlive());
}

// ── the views of scenes

struct Stage : Game {
    Stage() {
        view = CreateView("Prefabs/UI/DramaView", Scene->UpperPanel()).GetComponent<SceneView>();
        scene->Root = root;
        scene->Size = engine::kCanvasSize;
        view->SetDataContext(scene);
        Wait(2);
    }
    std::shared_ptr<drama::Message> Say(std::string text, int32_t z, engine::Vec2 at, engine::Vec2 size,
                                        std::string window = "Message/MessageWindow") {
        auto message = std::make_shared<drama::Message>();
        message->Text = std::move(text);
        message->ZIndex = z;
        message->Position = at;
        message->Size = size;
        message->Background.Image = std::move(window);
        root->Children.Add(message);
        return message;
    }
    std::string Words() {  // from back to front
        std::string all;
        for (const auto* text : view->Object().FindDeep("elements")->GetComponentsInChildren<engine::Text>())
            all += text->GetText() + " ";
        return all;
    }
    std::shared_ptr<drama::Scene> scene = std::make_shared<drama::Scene>();
    std::shared_ptr<drama::Panel> root = std::make_shared<drama::Panel>();
    engine::Handle<SceneView> view;
};

TEST(SceneView, StacksElementsByTheirOrderAndDropsThoseThatLeave) {
    Stage stage;
    const auto front = stage.Say("front", 2, {}, {720, 384});
    const auto back = stage.Say("back", 1, {}, {720, 384});
    EXPECT_EQ(stage.Words(), "back front ");
    back->ZIndex = 3;
    EXPECT_EQ(stage.Words(), "front back ");
    front->IsVisible = false;
    EXPECT_EQ(stage.Words(), "back ");
    stage.root->Children.Remove(back);
    front->IsVisible = true;
    EXPECT_EQ(stage.Words(), "front ");
}

TEST(SceneView, ShowsAPlainPictureAndScalesItAboutAnyPoint) {
    Stage stage;
    const auto image = std::make_shared<drama::Image>();
    image->Source = "Narration/00001";
    image->Size = engine::Vec2{100, 50};
    stage.root->Children.Add(image);
    const auto& picture = *stage.view->Object().FindDeep("elements")->FindDeep("picture");
    EXPECT_TRUE(picture.IsActive());
    const auto before = picture.Rect()->WorldRect();
    image->Center = engine::Vec2{0, 0};
    image->Scale = engine::Vec2{2, 2};
    const auto after = picture.Rect()->WorldRect();
    EXPECT_EQ((engine::Vec2{after.x, after.Top()}), (engine::Vec2{before.x, before.Top()}));
    EXPECT_EQ(after.Size(), (engine::Vec2{200, 100}));
    image->Center = engine::Vec2{100, 0};
    image->Size = engine::Vec2{200, 50};  // the point stays where it was
    EXPECT_EQ(picture.Rect()->WorldRect().x, before.x - 100);
    image->Source = "Actor/00001/001";
    EXPECT_FALSE(picture.IsActive());
}

TEST(SceneView, TellsAnElementsStateToTheAnimatorOfItsWindow) {
    Stage stage;
    stage.Write("Drama/Message/Answer",
                R"(<group with="animator"><state name="Selected" seconds="9"/><text name="text"/></group>)");
    stage.Say("yes", 1, {}, {680, 88}, "Message/Answer")->State = "Selected";
    stage.Wait(2);
    const auto* animator = stage.view->Object().GetComponentInChildren<engine::Animator>();
    ASSERT_TRUE(animator && animator->CurrentState());
    EXPECT_EQ(animator->CurrentState()->Name, "Selected");
}

TEST(SceneView, TakesChoicesByTouchAlone) {
    Stage stage;
    std::string taken;
    Scope scope;
    for (const auto* name : {"first", "second"}) {
        const auto choice = stage.Say(name, 1, {20, name[0] == 'f' ? 20.f : 120.f}, {680, 88}, "Message/Choice");
        choice->State = drama::kSelectionState;
        choice->Background.Image = "Message/Choice";
        scope += choice->Click.Subscribe([&, name] { taken += name; });
    }
    int taps = 0;
    scope += stage.view->Tapped().Subscribe([&] { taps++; });
    stage.Press(PadA);
    stage.Press(PadA);
    EXPECT_EQ(taken, "");
    EXPECT_EQ(taps, 2);
    for (const auto* text : stage.view->Object().GetComponentsInChildren<engine::Text>())
        if (text->GetText() == "first") stage.Tap(text->Object());
    EXPECT_EQ(taken, "first");
    EXPECT_EQ(taps, 2);
}

}  // namespace
}  // namespace pelmora
