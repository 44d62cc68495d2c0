#include "drama/drama_player.h"

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "masterdata/tables.h"
#include "storage/sounds.h"
#include "tasks/task_helper.h"

namespace pelmora::drama {
namespace {

// A scene without a view, and somebody who taps at once and chooses as told.
struct Play {
    Play(DramaLibretto libretto, std::vector<size_t> answers = {})
        : Libretto(std::move(libretto)), Answers(std::move(answers)) {
        Scene->Size = Vec2{720, 1280};
        Player.emplace(Scene, Audio, *Masters().DramaSettingMaster(), Libretto, Cut.Token());
        Handler = Player->Waiting.SetHandler([this](std::vector<MessageRef> choices, CancellationToken token) {
            return Answer(std::move(choices), std::move(token));
        });
    }
    Task<MessageRef> Answer(std::vector<MessageRef> choices, CancellationToken token) {
        if (choices.empty()) {
            while (!IsEager && !token.IsCancellationRequested()) co_await DelayFrame(1);
            token.ThrowIfCancellationRequested();
            Seen.push_back(Words());
            co_return nullptr;
        }
        if (Options.size() == Answers.size()) Answers.push_back(0);
        Options.push_back(choices.size());
        co_return choices.at(Answers[Options.size() - 1]);
    }
    Play& Begin() {
        End = Player->PlayAsync();
        return *this;
    }
    void Ticks(int count) {
        while (count-- > 0) Engine.Tick();
    }
    bool IsOver(int ticks = 60 * kTicksPerSecond) {
        for (; ticks > 0 && !End.IsCompleted(); ticks--) Engine.Tick();
        return End.IsCompleted();
    }
    const Panel& Window() const {
        return static_cast<const Panel&>(
            **std::ranges::find_if(Scene->Root.Value()->Children, [](auto& e) { return e->ZIndex == 200; }));
    }
    std::string Words() const { return static_cast<const Message&>(*Window().Children[1]).Text; }
    const Image& Figure(PortraitAlignment at) const {  // they are added in the order of their numbers
        return static_cast<const Image&>(*Scene->Root.Value()->Children[1 + size_t(at)]);
    }

    const DramaLibretto Libretto;
    engine::Engine Engine{{.assetFolder = BINARY_DIR "/assets"}};
    Subscription Errors = Scheduler::Current().UnhandledException().Subscribe(
        [](const std::exception_ptr&) { ADD_FAILURE() << "a sound is missing"; });
    AudioPlayer Audio{AssetManager().Sounds()};
    std::shared_ptr<drama::Scene> Scene = std::make_shared<drama::Scene>();
    CancellationTokenSource Cut;
    std::optional<DramaPlayer> Player;
    Subscription Handler;
    Task<> End;

    bool IsEager = true;
    std::vector<std::string> Seen;
    std::vector<size_t> Answers, Options;  // what is chosen, and among how many
};

DramaSection Section(std::string name, std::vector<std::shared_ptr<DramaAction>> actions, std::string words = "") {
    DramaSection section{std::move(name), "", std::move(actions), {}};
    if (!words.empty()) {
        DramaMessage message;
        message.Message = std::move(words);
        message.WaitDuration = 0.1;
        section.TalkActor = DramaTalk{PortraitAlignment::Left, "Rusk", {message}};
    }
    return section;
}
template <class Action>
std::shared_ptr<DramaAction> Do(auto set) {
    const auto action = std::make_shared<Action>();
    set(*action);
    return action;
}

TEST(Script, EverySceneRunsToItsEndOnEveryPath) {
    int scenes = 0;
    for (const auto& category : Masters().Dramas())
        for (const auto& scene : category.Dramas)
            for (const auto& libretto : scene.Librettos) {
                SCOPED_TRACE(scene.Title);
                std::vector<std::vector<size_t>> ways{{}};
                for (size_t way = 0; way < ways.size(); way++) {
                    Play play(libretto, ways[way]);
                    ASSERT_TRUE(play.Begin().IsOver());
                    play.End.Result();
                    EXPECT_EQ(play.Scene->Root.Value()->Children.Count(), 5u) << "a choice was left on the screen";
                    // From the first question on that this way answered by itself, every other answer is a new way.
                    for (size_t at = ways[way].size(); at < play.Options.size(); at++)
                        for (size_t other = 1; other < play.Options[at]; other++) {
                            ways.emplace_back(play.Answers.begin(), play.Answers.begin() + ptrdiff_t(at));
                            ways.back().push_back(other);
                        }
                }
                scenes++;
            }
    EXPECT_GT(scenes, 20);
}

TEST(Talk, ComesSignBySignUntilThePlayerTaps) {
    Play play({{}, {Section("", {}, "ab<color=#ff0000>ç</color>d"), Section("", {}, "next")}});
    play.IsEager = false;
    play.Begin().Ticks(9);
    EXPECT_TRUE(play.Words().starts_with("ab<color=#00000000>çd")) << play.Words();
    EXPECT_TRUE(play.Window().IsVisible);
    play.IsEager = true;  // the first tap shows all of it, the second goes on
    play.Ticks(8);
    EXPECT_TRUE(play.IsOver());
    EXPECT_EQ(play.Seen.size(), 4u);
    EXPECT_EQ(play.Words(), "next");
}

TEST(Way, GoesToWhereAJumpOrChoiceLeadsAndEndsAtAnExit) {
    const auto exit = [] { return Do<DramaActionExit>([](auto&) {}); };
    const auto jump = Do<DramaActionLoadSection>([](auto& a) { a.SectionIdentifier = "choice"; });
    const auto choice = Do<DramaActionBranchSection>([](auto& a) { a.Items = {{"One", "one"}, {"Two", "two"}}; });
    const DramaLibretto libretto{
        {},
        {Section("", {jump}), Section("lost", {}, "lost"), Section("choice", {choice}), Section("one", {}, "one"),
         Section("", {exit()}), Section("two", {}, "two"), Section("", {exit()}), Section("", {}, "lost")}};
    for (const size_t answer : {0, 1}) {
        Play play(libretto, {answer});
        EXPECT_TRUE(play.Begin().IsOver());
        EXPECT_EQ(play.Words(), answer ? "two" : "one");
    }
    Play lost({{}, {Section("", {jump})}});
    EXPECT_TRUE(lost.Begin().IsOver());
    EXPECT_THROW(lost.End.Result(), std::invalid_argument);
}

TEST(Person, SlidesInFromItsSideAndGoesAgain) {
    const auto show = Do<DramaActionShowActor>([](auto& a) {
        a.Duration = 1, a.Alignment = PortraitAlignment::Left, a.Animation = ActorAnimation::Slide;
        a.Actor = {.ActorId = 3, .FacialId = 6, .SpriteEffects = SpriteEffects::FlipHorizontally};
    });
    const auto hide = Do<DramaActionHideActor>([](auto& a) { a.Duration = 1, a.Alignment = PortraitAlignment::Left; });
    Play play({{}, {Section("", {show}), Section("", {hide})}});
    const auto& figure = play.Figure(PortraitAlignment::Left);
    play.Begin();
    EXPECT_EQ(figure.Position.Value(), (Vec2{-360, 508}));
    EXPECT_EQ(figure.Source.Value() + " " + figure.State.Value(), "Actor/00003/001 06");
    EXPECT_EQ(figure.Rotation.Value().Mirror(), (Vec2{-1, 1}));
    EXPECT_EQ(figure.Rotation.Value().Degrees(), 0);
    play.Ticks(30);
    EXPECT_NEAR(figure.Position.Value().x, -180, 10);
    play.Ticks(60);
    EXPECT_EQ(figure.Position.Value(), (Vec2{0, 508}));
    EXPECT_NEAR(figure.Opacity, 0.5, 0.1);  // the default way
    EXPECT_TRUE(play.IsOver());
    EXPECT_FALSE(figure.IsVisible);
}

TEST(Play, CutShortLeavesNothingRunning) {
    const auto shake = Do<DramaActionEffectDisplay>([](auto& a) {
        const auto effect = std::make_shared<DramaEffectShake>();
        effect->Distance = 50;
        a.Duration = 10, a.Effect = effect;
    });
    const auto bell = Do<DramaActionPlaySoundEffect>([](auto& a) { a.Name = "page-send", a.LoopCount = 0; });
    Play play({{}, {Section("", {shake, bell}, "words")}});
    play.IsEager = false;
    play.Begin().Ticks(5);
    EXPECT_NE(play.Scene->Position.Value(), Vec2());
    EXPECT_EQ(play.Audio.AudioSequencers().size(), 1u);
    play.Cut.Cancel();
    EXPECT_TRUE(play.IsOver(3));
    EXPECT_TRUE(play.End.IsCanceled());
    EXPECT_EQ(play.Scene->Position.Value(), Vec2());
    EXPECT_TRUE(play.Audio.AudioSequencers().empty());
}

}  // namespace
}  // namespace pelmora::drama
