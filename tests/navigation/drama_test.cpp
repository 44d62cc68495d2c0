#include "masterdata/drama.h"
#include "drama/portrait.h"
#include "drama/views.h"
#include "game.h"

namespace pelmora {
namespace {

struct Scenes : Game {
    Task<> Play(DramaCategory category, int32_t id, std::optional<int32_t> character = {}) {
        const auto play = Scene->DramaManager().Play(category, id, character, Page()->NavigationToken);
        Wait();
        return play;
    }
    SceneView* View() { return Engine.FindFirst<SceneView>(); }
    // Taps until somebody speaks under this name.
    bool Speaks(const std::string& name) {
        for (int taps = 0; taps < 30 && View(); taps++, Tap(*View()->Object().FindDeep("tap")), Wait(10))
            for (const auto* text : View()->Object().GetComponentsInChildren<engine::Text>())
                if (text->GetText() == name) return true;
        return false;
    }
};

TEST(Launcher, PlaysTheWordsOfWhoeverThePlayerIs) {
    Scenes scenes;
    const auto puff = scenes.Play(DramaCategory::Boss, 27, 4);
    EXPECT_TRUE(scenes.Speaks("Puff"));
    EXPECT_FALSE(scenes.Speaks("Rusk"));
    EXPECT_TRUE(puff.IsCompleted());
    EXPECT_FALSE(scenes.View());
    const auto anybody = scenes.Play(DramaCategory::Boss, 27);
    EXPECT_TRUE(scenes.Speaks("Rusk"));
    EXPECT_THROW(scenes.Play(DramaCategory::Boss, 28).Result(), std::invalid_argument);
}

TEST(Launcher, LetsOnlySomeScenesBeSkippedAndNoneBeLeftByTheBackKey) {
    using enum engine::Control;
    Scenes scenes;
    for (const auto category : {DramaCategory::Boss, DramaCategory::Opening}) {
        const bool isSkippable = category == DramaCategory::Boss;
        const auto play = scenes.Play(category, isSkippable ? 27 : 20);
        scenes.Press(Escape, 5);
        EXPECT_FALSE(play.IsCompleted() || scenes.Engine.Device().IsQuitting());
        scenes.Press(PadStart, 5);
        EXPECT_EQ(play.IsCompleted(), isSkippable);
        EXPECT_EQ(!scenes.View(), isSkippable);  // the next press counts for what lies below
    }
    const auto play = scenes.Play(DramaCategory::Boss, 27);
    scenes.Scene->GroupNavigator.NavigateAsync("Two").FireAndForget();  // a page that is left takes its scene along
    scenes.Wait(60);
    EXPECT_TRUE(play.IsCanceled());
}

TEST(Launcher, AnEndlessSoundEndsWithItsPage) {
    Scenes scenes;
    auto& audio = scenes.Scene->AudioPlayer;
    DramaLauncher launcher({}, audio, scenes.Scene->UpperPanel());
    const auto bell = std::make_shared<DramaActionPlaySoundEffect>();
    bell->Name = "cat_1", bell->LoopCount = 0;
    const auto play =
        launcher.Show({{}, {{"", "", {bell}, {}}}}, "", *scenes.Scene->GameModel.Masters()->DramaSettingMaster(), true,
                      scenes.Page()->NavigationToken);
    scenes.Wait(300);
    EXPECT_TRUE(play.IsCompleted());
    EXPECT_EQ(audio.AudioSequencers().size(), 1u);
    scenes.Scene->GroupNavigator.NavigateAsync("Two").FireAndForget();
    scenes.Wait();
    EXPECT_TRUE(audio.AudioSequencers().empty());
}

TEST(Elements, LieInTheirOrderAndKeepWhatTheirTemplatesSay) {
    Scenes scenes;
    scenes.Write("Drama/Message/Narration",
                 R"(<group><image name="color" color="#ff0000"/><text name="text"/></group>)");
    scenes.Write("Drama/Message", R"(<group with="canvas-group" size="30 40"><group name="look" turn="10"/></group>)");
    const auto panel = std::make_shared<drama::Panel>();
    std::vector<std::shared_ptr<drama::Message>> messages;
    for (int i = 0; i < 3; i++) panel->Children.Add(messages.emplace_back(std::make_shared<drama::Message>()));
    auto& view = CreateView("Drama/Panel", scenes.Engine.Canvas());
    EnableView(view, panel);
    scenes.Wait(2);
    const auto order = [&] {
        std::vector<const drama::Element*> all;
        for (const auto& child : view.FindDeep("look")->Children())
            all.push_back(
                dynamic_cast<drama::Element*>(child->GetComponent<AsyncFrameworkElement>()->DataContext().get()));
        return all;
    };
    const std::vector<const drama::Element*> added{messages[0].get(), messages[1].get(), messages[2].get()};
    EXPECT_EQ(order(), added);
    messages[0]->ZIndex = 1;
    EXPECT_EQ(order().back(), added[0]);
    messages[0]->ZIndex = 0;
    EXPECT_EQ(order(), added);

    auto& first = *view.FindDeep("look")->Children()[0];
    auto& look = *first.FindDeep("look");
    EXPECT_EQ(first.Rect()->Size(), (engine::Vec2{30, 40}));
    EXPECT_EQ(look.Rotation(), 10);
    messages[0]->Center = engine::Vec2{30, 0};
    EXPECT_EQ(look.Rect()->Pivot(), (engine::Vec2{1, 1}));
    EXPECT_EQ(first.FindDeep("color")->GetComponent<engine::Image>()->Tint, engine::Color::Hex(0xff0000));
    messages[0]->Rotation = drama::Quaternion::Turn(90, 0, 0, 1);
    messages[0]->Background.Color = engine::Color::Hex(0x00ff00);
    EXPECT_NEAR(look.Rotation(), 90, .01);
    EXPECT_EQ(first.FindDeep("color")->GetComponent<engine::Image>()->Tint, engine::Color::Hex(0x00ff00));
}

TEST(Portrait, BlinksEveryTwoSecondsUntilAnybodyGetsAFace) {
    Scenes scenes;
    auto& view = CreateView("Drama/Image", scenes.Engine.Canvas());
    auto& portrait = *view.FindDeep("portrait")->GetComponent<PortraitView>();
    const auto& face = *view.FindDeep("face")->GetComponent<engine::Image>();
    const auto ticksUntilChange = [&] {
        int ticks = 0;
        for (const auto before = face.Picture; face.Picture == before && ticks < 600; ticks++) scenes.Wait(1);
        return ticks;
    };
    portrait.Show("Drama/Actor/00001/001");
    portrait.SetFaceType(FaceType::None);
    EXPECT_NEAR(ticksUntilChange(), 128, 3);
    EXPECT_NEAR(ticksUntilChange(), 6, 1);  // the eyes open again
    EXPECT_LE(ticksUntilChange(), 131);
    portrait.SetFaceType(FaceType::Smile);
    EXPECT_EQ(ticksUntilChange(), 600);

    const auto normal = [&] { return portrait.SetFaceType(FaceType::Normal), face.Picture; }();
    portrait.SetFaceType(FaceType::None);
    ticksUntilChange();
    auto& other = CreateView("Drama/Image", scenes.Engine.Canvas());
    other.FindDeep("portrait")->GetComponent<PortraitView>()->SetFaceType(FaceType::Smile);
    EXPECT_EQ(face.Picture, normal);  // its eyes don't stay shut
    EXPECT_EQ(ticksUntilChange(), 600);

    portrait.SetFaceType(FaceType::Normal);
    portrait.SetFaceType(FaceType::None);
    CreateView("Drama/Image", scenes.Engine.Canvas())
        .FindDeep("portrait")
        ->GetComponent<PortraitView>()
        ->Show("Drama/Actor/00002/001");  // not a face yet
    EXPECT_LT(ticksUntilChange(), 131);
    view.SetActive(false);
    other.FindDeep("portrait")->GetComponent<PortraitView>()->SetFaceType(FaceType::Normal);
    view.SetActive(true);
    EXPECT_EQ(ticksUntilChange(), 600);
}

}  // namespace
}  // namespace pelmora
