#include <gtest/gtest.h>

#include <set>

#include "drama/drama_player.h"
#include "drama/instruction_generator.h"
#include "engine/engine.h"
#include "engine/text.h"
#include "masterdata/tables.h"
#include "storage/sounds.h"
#include "tasks/task_helper.h"

namespace pelmora::drama {
namespace {

// A scene without a view, and somebody who taps at once and chooses as told.
struct Play final : IDramaSelectionStateHolder {
    Play(const DramaLibretto& libretto, std::vector<size_t> answers = {})
        : Play(ToGeneralDrama(libretto, "", 720, 1280, *Masters().DramaSettingMaster()), std::move(answers)) {}
    static Drama Of(Instructions instructions) { return {"", {{"", 720, 1280, Sequential(std::move(instructions))}}}; }
    template <std::same_as<Drama> Compiled>
    Play(Compiled drama, std::vector<size_t> answers = {}) : Program(std::move(drama)), Answers(std::move(answers)) {
        Handler = Player.Waiting().SetHandler([this](std::vector<MessageRef> choices, CancellationToken token) {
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
        End = Player.PlayAsync(Program, Cut.Token());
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

    template <class T = Message>
    const T& Last() const {
        const auto& all = Scene->Root.Value()->Children;
        return dynamic_cast<const T&>(*all[all.Count() - 1]);
    }
    void Select(int32_t section, std::optional<int32_t> branch) override { Selected = {section, branch.value()}; }

    const Drama Program;
    std::pair<int32_t, int32_t> Selected;
    engine::Engine Engine{{.assetFolder = BINARY_DIR "/assets"}};
    Subscription Errors = Scheduler::Current().UnhandledException().Subscribe(
        [](const std::exception_ptr&) { ADD_FAILURE() << "a sound is missing"; });
    AudioPlayer Audio{AssetManager().Sounds()};
    std::shared_ptr<drama::Scene> Scene = std::make_shared<drama::Scene>();
    CancellationTokenSource Cut;
    DramaPlayer Player{Scene, Audio, this};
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

TEST(Talk, KeepsItsSignsWhileItIsTyped) {
    const std::string words = "I <3 <color=#ff0000>hot</color> rolls <size=9";
    Play play({{}, {Section("", {}, words)}});
    play.IsEager = false;
    play.Begin();
    std::set<std::string> steps;
    for (; play.Words() != words && steps.size() < 100; play.Ticks(1)) {
        EXPECT_EQ(engine::WithoutTags(play.Words()).first, "I <3 hot rolls <size=9") << play.Words();
        steps.insert(play.Words());
    }
    EXPECT_EQ(steps.size(), 22u);
}

TEST(Talk, WithoutAKnownSizeOrPlaceHasTheUsualOne) {
    auto section = Section("", {}, "words");
    section.TalkActor->Messages[0].FontSize = FontSizeType(7);
    section.TalkActor->Messages[0].DramaMessageAnchor = DramaMessageAnchor(9);
    Play play({{}, {section}});
    EXPECT_TRUE(play.Begin().IsOver());
    const auto& text = static_cast<const Message&>(*play.Window().Children[1]);
    EXPECT_EQ(text.FontSize, float(Masters().DramaSettingMaster()->FontSizeSetting.NormalSize));
    EXPECT_EQ(text.HorizontalTextAlignment.Value(), HorizontalAlignment::Left);
    EXPECT_EQ(text.VerticalTextAlignment.Value(), VerticalAlignment::Top);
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
    EXPECT_THROW(Play({{}, {Section("", {nullptr})}}), std::invalid_argument);

    // A jump that names no section plays what was chosen last.
    const auto again = Do<DramaActionLoadSection>([](auto&) {});
    Play play({{},
               {Section("", {choice}), Section("", {again}), Section("", {exit()}), Section("one", {}, "one"),
                Section("two", {}, "two")}},
              {1});
    EXPECT_TRUE(play.Begin().IsOver());
    play.End.Result();
    EXPECT_EQ(play.Seen.size(), 4u);  // two taps each time
    EXPECT_EQ(play.Words(), "two");
}

TEST(Person, SlidesInFromItsSideAndGoesAgain) {
    const auto show = Do<DramaActionShowActor>([](auto& a) {
        a.Duration = 1, a.Alignment = PortraitAlignment::Left, a.Animation = ActorAnimation::Slide;
        a.Actor = {.ActorId = 3, .FacialId = 6, .SpriteEffects = SpriteEffects::FlipHorizontally};
    });
    const auto hide = Do<DramaActionHideActor>([](auto& a) { a.Duration = 1, a.Alignment = PortraitAlignment::Left; });
    Play play({{}, {Section("", {show}), Section("", {hide})}});
    const auto& figure = play.Begin().Figure(PortraitAlignment::Left);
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

TEST(Person, TakesTheLongestTimeWhenItsOwnIsTooLong) {
    const auto show = Do<DramaActionShowActor>([](auto& a) {
        a.Duration = 3'000'000, a.Alignment = PortraitAlignment::Left, a.Animation = ActorAnimation::Slide;
        a.Actor = {.ActorId = 3};
    });
    Play play({{}, {Section("", {show})}});
    play.Begin().Ticks(2);
    EXPECT_EQ(play.Figure(PortraitAlignment::Left).Position.Value(), (Vec2{-360, 508}));
}

TEST(Narration, ATapCutsItsFadesShort) {
    const auto narration = Do<DramaActionShowNarration>(
        [](auto& a) { a.Duration = 2, a.Messages = {{.Message = "first"}, {.Message = "second"}}; });
    Play play({{}, {Section("", {narration})}});
    play.Begin().Ticks(2 * kTicksPerSecond + 10);
    EXPECT_EQ(play.Last().Text.Value(), "second");  // four seconds early
    EXPECT_EQ(play.Last().TextColor.Value().a, 1);

    Play patient(Play::Of({InstructionElementAddition{"text", ElementType::Dialog},
                           InstructionDialogMessage{"text", "old"}, InstructionDialogMessage{"text", "new", 0, 1000}}));
    patient.IsEager = false;
    patient.Begin().Ticks(30);
    EXPECT_EQ(patient.Last().Text.Value(), "old");
    EXPECT_NEAR(patient.Last().TextColor.Value().a, 0.5, 0.1);
    patient.Ticks(60);
    EXPECT_EQ(patient.Last().Text.Value(), "new");
    EXPECT_NEAR(patient.Last().TextColor.Value().a, 0.5, 0.1);
    EXPECT_TRUE(patient.IsOver());
    patient.Ticks(2);
}

TEST(Instructions, AnyEndsWithItsFirstChildAndAsyncIsNotWaitedFor) {
    Play play(Play::Of({InstructionElementAddition{"actor", ElementType::Actor},
                        InstructionActorImage{"actor", "face", "oval"},
                        Async(Sequential({InstructionWait{100}, InstructionOrder{"nobody", 1}})),
                        Async(InstructionPosition{"actor", 100, 0, 2000}),
                        Parallel({InstructionWait{500}, InstructionScale{"actor", 3, 3, 1000}}, ParallelMode::Any)}));
    play.Begin();
    EXPECT_THROW(play.Player.PlayAsync({}, {}).Result(), std::logic_error);
    EXPECT_TRUE(play.Player.IsPlaying());
    EXPECT_FALSE(play.IsOver(28));
    EXPECT_TRUE(play.IsOver(5));
    play.End.Result();
    EXPECT_FALSE(play.Player.IsPlaying());
    play.Ticks(100);
    EXPECT_NEAR(play.Last<Image>().Scale.Value().x, 2, 0.1);
    EXPECT_EQ(play.Last<Image>().Position.Value().x, 100);
    EXPECT_EQ(play.Last<Image>().Mask.Value(), "oval");
}

TEST(Instructions, AChoiceIsReportedAndElementsGoByTheirNames) {
    const auto add = [](std::string name, std::string parent = "") {
        return InstructionElementAddition{name, name == "panel" ? ElementType::Panel : ElementType::Dialog, parent};
    };
    Play play(Play::Of({add("panel"), add("yes", "panel"), InstructionElementRemoves{"panel"}, add("yes"), add("no"),
                        InstructionWaitReaction{{{"yes", {}, 1}, {"no", {}, 2}}, 7}}),
              {1});
    play.Begin().End.Result();
    EXPECT_EQ(play.Selected, std::pair(7, 2));
    EXPECT_EQ(play.Last().State.Value(), "Selected");

    for (const Instruction& wrong : Instructions{add("yes"), add("no", "yes"), InstructionActorImage{"yes"},
                                                 InstructionWaitReaction{{{"yes"}, {"yes"}}}}) {
        Play broken(Play::Of({add("yes"), wrong}));
        EXPECT_THROW(broken.Begin().End.Result(), std::invalid_argument) << wrong.index();
    }
}

TEST(Instructions, AShakeLastsItsTimeAndIsNeverTheSame) {
    const Instruction shake = InstructionDisplayEffect{Shake{20, 500}};
    Play play(Play::Of({shake, shake}));
    play.Begin();
    std::vector<Vec2> places;
    for (; !play.End.IsCompleted() && places.size() < 1000; play.Ticks(1)) places.push_back(play.Scene->Position);
    ASSERT_EQ(places.size(), 60u);
    for (size_t i = 1; i < 60; i++) EXPECT_NE(places[i], places[i - 1]);
    EXPECT_NE(places[30], places[0]);
    EXPECT_EQ(play.Scene->Position.Value(), Vec2());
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
