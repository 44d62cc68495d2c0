#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/events.h"
#include "engine/scroll.h"
#include "engine/sight.h"
#include "engine/templates.h"

namespace pelmora::engine {
namespace {

// A program whose views are written in the test.
struct Stage {
    explicit Stage(const std::string& parts = "<parts/>") {
        std::filesystem::create_directories(folder);
        Write("parts", parts);
        EngineOptions options;
        options.viewFolder = folder;
        engine = std::make_unique<Engine>(options);
        engine->Templates().FindSprite = [](std::string_view name) -> SpriteRef {
            if (name != "box") return nullptr;
            auto sprite = std::make_shared<Sprite>();
            sprite->size = {40, 40};
            return sprite;
        };
    }
    ~Stage() {
        engine.reset();
        std::filesystem::remove_all(folder);
    }
    void Write(const std::string& name, const std::string& xml) { std::ofstream(folder + "/" + name + ".xml") << xml; }
    SceneObject& Open(const std::string& xml) {
        Write("View", xml);
        auto& view = engine->Templates().Create("View", engine->Canvas());
        engine->Tick();
        return view;
    }
    Rect AreaOf(const std::string& name) { return engine->Canvas().FindDeep(name)->Rect()->WorldRect(); }
    template <class T>
    T& Get(const std::string& name) {
        return *engine->Canvas().FindDeep(name)->GetComponent<T>();
    }
    void Touch(Vec2 from, Vec2 to, int ticks) {
        auto& input = engine->Input();
        input.SetTouch(7, TouchPhase::Began, from);
        engine->Tick();
        for (int i = 1; i <= ticks; i++) {
            input.SetTouch(7, TouchPhase::Moved, from + (to - from) * (float(i) / float(ticks)));
            engine->Tick();
        }
        input.SetTouch(7, TouchPhase::Ended, to);
        engine->Tick();
    }
    void Tap(const std::string& name) { Touch(AreaOf(name).Center(), AreaOf(name).Center(), 1); }

    std::string folder = testing::TempDir() + "views-" + testing::UnitTest::GetInstance()->current_test_info()->name();
    std::unique_ptr<Engine> engine;
};

// ── templates

TEST(Templates, APartTakesItsAttributesAndPassesTheRestToItsOutermostElement) {
    Stage s(R"(<parts>
      <style name="loud" px="40" color="#FF0000"/>
      <part name="Plate" text="none"><image sprite="box" size="100 50"><text name="label" style="loud" px="30" text="$text"/><slot/></image></part>
    </parts>)");
    auto& view = s.Open(
        R"(<group><Plate name="a" at="top-left" pos="10 20" text="Bread"><group name="inner"/></Plate></group>)");
    EXPECT_EQ(s.AreaOf("a"), (Rect{-350, 570, 100, 50}));
    EXPECT_EQ(s.Get<Text>("label").GetText(), "Bread");
    EXPECT_EQ(s.Get<Text>("label").Size, 30);
    EXPECT_EQ(s.Get<Text>("label").Tint, Color::Hex(0xFF0000));
    EXPECT_TRUE(view.Find("a/inner"));
}

TEST(Templates, WhatIsMissingIsNamedWithFileAndLine) {
    const std::string parts = R"(<parts>
      <part name="Titled"><text text="$title"/></part>
    </parts>)";
    const std::pair<const char*, const char*> cases[] = {
        {"<group>\n<Nobody/>\n</group>", "View.xml:2: there is no part Nobody"},
        {"<group>\n<Titled/>\n</group>", "View.xml:2: Titled needs the attribute title"},
        {"<group>\n<text style=\"odd\"/></group>", "View.xml:2: there is no style odd"},
        {"<group>\n\n<image sprite=\"lost\"/></group>", "View.xml:3: <image> there is no sprite lost"},
        {"<text\n/><!-- -->", ""},
        {"<text text=\"@Lost\"/>", "View.xml:1: <text> there is no text Lost"},
        {"<text colour=\"#FFFFFF\"/>", "View.xml:1: <text> knows no attribute colour"},
        {"<text color=\"red\"/>", "is no colour like"},
        {"<text align=\"middle\"/>", "is none of: top-left"},
        {"<group with=\"scroll\" content=\"rows\"/>", "has nothing below it called rows"},
        {"<group>\n<text></group>", "View.xml:2: "},
        {"<Titled title=\"x\" size=\"1\"/>", "is not two lengths"},
    };
    for (const auto& [xml, message] : cases) {
        Stage s(parts);
        std::string error;
        try {
            s.Open(xml);
        } catch (const TemplateError& e) {
            error = e.what();
        }
        EXPECT_NE(error.find(message), std::string::npos) << xml << "\nsays: " << error;
        EXPECT_EQ(error.empty(), !*message) << xml << "\nsays: " << error;
    }
}

// ── layout

TEST(Layout, AColumnFitsItsContentAndARowSharesItsWidth) {
    Stage s;
    s.Open(R"(<group name="window" with="column fit-height" at="bottom" size="600 0" padding="20 100 20 30" gap="10">
        <group name="head" size="100% 50"/>
        <group name="hidden" size="100% 500" active="false"/>
        <group name="buttons" with="row" size="100% 80" gap="10">
          <group name="a" size="100% 100%"/> <group name="b" size="100% 100%" grow="2"/> <group name="c" size="60 100%"/>
        </group>
      </group>)");
    EXPECT_EQ(s.AreaOf("window"), (Rect{-300, -640, 600, 270}));
    EXPECT_EQ(s.AreaOf("head"), (Rect{-280, -520, 560, 50}));
    EXPECT_EQ(s.AreaOf("a"), (Rect{-280, -610, 160, 80}));
    EXPECT_EQ(s.AreaOf("b"), (Rect{-110, -610, 320, 80}));
    EXPECT_EQ(s.AreaOf("c"), (Rect{220, -610, 60, 80}));
    int told = 0;
    const auto subscription = s.engine->Canvas().FindDeep("window")->Rect()->SizeChanged().Subscribe([&] { told++; });
    s.engine->Canvas().FindDeep("hidden")->SetActive(true);
    s.engine->Tick();
    EXPECT_EQ(s.AreaOf("window").h, 780);
    EXPECT_EQ(told, 1);
}

TEST(Layout, GridsFillFromTheirCorner) {
    Stage s;
    auto& view = s.Open(
        R"(<group with="grid fit-height" at="top-left" size="340 0" cell="100 50" gap="10 5" columns="3" from="top-right">
        <group/><group/><group/><group name="last"/></group>)");
    EXPECT_EQ(view.Rect()->Size(), (Vec2{340, 105}));
    EXPECT_EQ(s.AreaOf("last"), (Rect{-360 + 220, 640 - 105, 100, 50}));
}

// ── touch

TEST(Touch, ReachesWhatIsOnTopAndNothingBehindIt) {
    Stage s;
    s.Open(R"(<group>
        <image name="below" with="button" at="center" size="100 100" color="#FFFFFF"/>
        <group name="cover" with="canvas-group" alpha="0"><image color="#000000"/></group>
      </group>)");
    int clicks = 0;
    const auto subscription = s.Get<Button>("below").Clicked().Subscribe([&] { clicks++; });
    s.Tap("below");
    EXPECT_EQ(clicks, 0);
    EXPECT_FALSE(s.engine->Events().IsOnTop(*s.engine->Canvas().FindDeep("below")));
    s.Get<CanvasGroup>("cover").BlocksRaycasts = false;
    s.Tap("below");
    EXPECT_EQ(clicks, 1);
    s.Get<Button>("below").SetInteractable(false);
    s.Tap("below");
    EXPECT_EQ(clicks, 1);
}

// A double click on a thing in the basket must not press "Throw", which lies there when its dialog is up.
TEST(Touch, ADoubleClickOnlyClicksWhatItBeganOn) {
    Stage s;
    s.Open(R"(<group>
        <image name="left" with="button" at="center" pos="-20 0" size="40 40" color="#FFFFFF"/>
        <image name="right" with="button" at="center" pos="20 0" size="40 40" color="#FFFFFF"/>
        <image name="dialog" with="button" at="center" size="100 100" color="#FFFFFF" active="false"/></group>)");
    std::string clicks;
    Scope scope;
    for (const char* name : {"left", "right", "dialog"})
        scope += s.Get<Button>(name).Clicked().Subscribe([&clicks, name] { clicks += name[0]; });
    const auto show = [&](bool isDialog) { s.engine->Canvas().FindDeep("dialog")->SetActive(isDialog); };
    for (const char* name : {"left", "right", "left", "left"}) s.Tap(name);
    EXPECT_EQ(clicks, "lrll") << "what stays may be tapped as fast as one likes";
    show(true);
    for (int i = 0; i < 3; i++) s.Tap("dialog");
    EXPECT_EQ(clicks, "lrll");
    for (int i = 0; i < 20; i++) s.engine->Tick();
    s.Tap("dialog");
    show(false);
    s.Tap("right");
    EXPECT_EQ(clicks, "lrlld") << "nor does it click what lay below";
}

TEST(Touch, APressShowsInTheSameTickAndEndsOutsideWithoutAClick) {
    Stage s;
    s.Open(R"(<image name="b" with="button" at="center" size="100 100" color="#FFFFFF"/>)");
    auto& button = s.Get<Button>("b");
    int clicks = 0;
    const auto subscription = button.Clicked().Subscribe([&] { clicks++; });
    s.engine->Input().SetTouch(1, TouchPhase::Began, {});
    s.engine->Input().SetTouch(2, TouchPhase::Began, {300, 300});  // a second finger does nothing
    s.engine->Tick();
    EXPECT_EQ(button.State(), SelectionState::Pressed);
    s.engine->Input().SetTouch(1, TouchPhase::Moved, {200, 0});
    s.engine->Tick();
    EXPECT_NE(button.State(), SelectionState::Pressed);
    s.engine->Input().SetTouch(1, TouchPhase::Ended, {200, 0});
    s.engine->Tick();
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(button.State(), SelectionState::Highlighted);  // the last one touched
    button.Object().SetActive(false);
    button.Object().SetActive(true);
    EXPECT_EQ(button.State(), SelectionState::Normal);
}

TEST(Touch, AMouseThatRestsLightsNothingUntilItMoves) {
    Stage s;
    s.Open(R"(<image name="b" with="button" at="center" size="100 100" color="#FFFFFF"/>)");
    const auto stateWithMouseAt = [&](float x) {
        s.engine->Input().SetMouse({x, 0});
        s.engine->Tick();
        return s.Get<Button>("b").State();
    };
    EXPECT_EQ(stateWithMouseAt(0), SelectionState::Highlighted);
    s.engine->Events().RestMouse();
    EXPECT_EQ(stateWithMouseAt(0), SelectionState::Normal);
    EXPECT_EQ(stateWithMouseAt(1), SelectionState::Highlighted);
}

TEST(Touch, AButtonWhoseWorkFailsStopsNothingElse) {
    Stage s;
    s.Open(R"(<image name="b" with="button" at="center" size="100 100" color="#FFFFFF"/>)");
    int failures = 0, ticks = 0;
    struct Failing : Component {
        void Step() override { throw std::runtime_error("always"); }
    };
    s.engine->World().AddComponent<Failing>();
    s.engine->MainScene = [&] { ticks++; };
    Scope scope;
    scope += s.engine->UnhandledException().Subscribe([&](const std::exception_ptr&) { failures++; });
    scope += s.Get<Button>("b").Clicked().Subscribe([] { throw std::runtime_error("once"); });
    s.Tap("b");
    EXPECT_EQ(failures, 2);
    EXPECT_EQ(ticks, 3);
    EXPECT_NE(s.Get<Button>("b").State(), SelectionState::Pressed);
}

TEST(Input, WhatGoesDownAndUpBetweenTwoTicksIsDownForOne) {
    Engine engine;
    auto& input = engine.Input();
    input.Set(Control::X, 1);
    input.Set(Control::X, 0);
    engine.Tick();
    EXPECT_TRUE(input.WentDown(Control::X));
    engine.Tick();
    EXPECT_TRUE(input.WentUp(Control::X));
    engine.Tick();
    EXPECT_FALSE(input.WentUp(Control::X) || input.IsHeld(Control::X));
}

// ── controls

TEST(Controls, OneToggleOfAGroupIsOnAndBothTell) {
    Stage s;
    s.Open(R"(<group with="toggle-group">
        <image name="a" with="toggle" at="top" size="100 100" on="true" color="#FFFFFF"/>
        <image name="b" with="toggle" at="bottom" size="100 100" color="#FFFFFF"/></group>)");
    std::string log;
    Scope scope;
    for (const auto* name : {"a", "b"})
        scope += s.Get<Toggle>(name).ValueChanged().Subscribe(
            [&log, name](bool on) { log += std::string(name) + (on ? "+" : "-"); });
    s.Tap("b");
    s.Tap("b");  // stays on
    EXPECT_EQ(log, "a-b+");
}

TEST(Controls, ASliderFollowsTheFingerAndAFieldTakesOnlyWhatFits) {
    Stage s;
    s.Open(R"(<group>
        <image name="slider" with="slider" at="center" size="200 50" color="#FFFFFF" range="0 10" whole="true"/>
        <image name="field" with="input" at="top" size="200 50" color="#FFFFFF" limit="3" accept="integer" typed="t"><text name="t"/></image></group>)");
    s.Touch({-90, 0}, {52, 0}, 3);
    EXPECT_EQ(s.Get<Slider>("slider").Value(), 8);
    s.Tap("field");
    s.engine->Input().Type("1x23456");
    s.engine->Input().Set(Control::A, 1);
    s.engine->Tick();
    EXPECT_EQ(s.Get<InputField>("field").Text(), "123");
    EXPECT_FALSE(s.engine->Input().IsHeld(Control::A));  // the keys belong to the field
}

// ── animation

TEST(Animation, ATriggerPlaysTheStateOfItsNameAndLeavesItWhenItsTimeIsOver) {
    Stage s;
    auto& view = s.Open(R"(<group with="canvas-group animator" alpha="0">
        <image name="panel" at="center" pos="10 0" size="50 50" color="#FFFFFF"/>
        <state name="Show" seconds="0.1" next="Active">
          <move what="alpha" from="0" to="1" curve="linear"/> <move what="place" target="panel" from="0 60" curve="linear"/>
        </state>
        <state name="Active" loop="true" seconds="1"/>
        <state name="Glow" while="lit" loop="true" seconds="1"/>
      </group>)");
    auto& animator = *view.GetComponent<Animator>();
    std::string log;
    Scope scope;
    scope += animator.StateEntered().Subscribe([&](const AnimatorState& state) { log += "+" + state.Name; });
    scope += animator.StateExited().Subscribe([&](const AnimatorState& state) { log += "-" + state.Name; });
    const auto ticks = [&](int count) {
        for (int i = 0; i < count; i++) s.engine->Tick();
    };
    ticks(3);
    EXPECT_EQ(animator.CurrentState(), nullptr);
    animator.SetTrigger("Show");
    ticks(3);
    EXPECT_FLOAT_EQ(view.GetComponent<CanvasGroup>()->Alpha, 0.5f);
    EXPECT_NEAR(s.AreaOf("panel").Center().y, -30, 0.01f);  // on its way up to where the template puts it
    ticks(60);
    EXPECT_EQ(s.AreaOf("panel").Center(), (Vec2{10, 0}));
    animator.SetBool("lit", true);
    ticks(1);
    animator.SetBool("lit", false);
    ticks(1);
    EXPECT_EQ(log, "+Show-Show+Active-Active+Glow-Glow");
}

// ── scrolling

struct ScrollStage : Stage {
    ScrollStage() {
        Open(
            R"(<image name="area" with="scroll mask" at="center" size="200 300" color="#FFFFFF" content="rows" bar="bar">
            <group name="rows" with="column fit-height" at="top" size="100% 0">
              <image name="first" with="button" color="#FFFFFF" size="100% 500"/><group size="100% 500"/>
            </group>
            <group name="bar" with="scroll-bar" at="right" size="10 100%" handle="h"><group name="h"/></group>
          </image>)");
        engine->Tick();
    }
    ScrollRect& Area() { return Get<ScrollRect>("area"); }
};

TEST(Scrolling, FollowsTheFingerCoastsAndComesToRest) {
    ScrollStage s;
    EXPECT_EQ(s.Area().VerticalNormalizedPosition(), 1);
    EXPECT_FLOAT_EQ(s.Get<Scrollbar>("bar").Size(), 0.3f);
    int clicks = 0, changes = 0;
    Scope scope;
    scope += s.Get<Button>("first").Clicked().Subscribe([&] { clicks++; });
    scope += s.Area().ValueChanged().Subscribe([&](Vec2) { changes++; });
    s.Touch({0, -100}, {0, 100}, 5);
    EXPECT_EQ(clicks, 0);
    const float released = s.Area().VerticalNormalizedPosition();
    EXPECT_LT(released, 1 - 180.f / 700);
    for (int i = 0; i < 600; i++) s.engine->Tick();
    EXPECT_LT(s.Area().VerticalNormalizedPosition(), released);
    EXPECT_EQ(s.Area().Velocity(), Vec2{});
    changes = 0;
    s.engine->Tick();
    EXPECT_EQ(changes, 0);
}

TEST(Scrolling, SpringsBackFromBeyondItsEnds) {
    ScrollStage s;
    auto& input = s.engine->Input();
    input.SetTouch(1, TouchPhase::Began, {0, 100});
    s.engine->Tick();
    input.SetTouch(1, TouchPhase::Moved, {0, -100});
    s.engine->Tick();
    const float pulled = s.Area().VerticalNormalizedPosition();
    EXPECT_GT(pulled, 1.05f);
    EXPECT_LT(pulled, 1 + 200.f / 700);  // it resists
    input.SetTouch(1, TouchPhase::Ended, {0, -100});
    for (int i = 0; i < 60; i++) s.engine->Tick();
    EXPECT_EQ(s.Area().VerticalNormalizedPosition(), 1);
    s.Area().SetVerticalNormalizedPosition(0);
    EXPECT_EQ(s.AreaOf("rows").y, -150);
}

// ── sight

TEST(Sight, ReadsOnlyWhatAPlayerCouldRead) {
    Stage s;
    s.Open(R"(<group>
        <text at="top" pos="-100 10" size="100 40" text="&lt;color=#FF0000>one&lt;/color>"/> <text at="top" pos="100 12" size="100 40" text="two"/>
        <text at="top" pos="0 -200" text="outside"/> <text at="center" text="covered"/> <text at="bottom" color="#FFFFFF10" text="faint"/>
        <image at="center" size="200 200" color="#000000"/> <text at="center" text="three"/>
      </group>)");
    std::string words;
    for (const auto& text : SeenTexts(*s.engine)) words += text.Words + " ";
    EXPECT_EQ(words, "one two three ");
}

}  // namespace
}  // namespace pelmora::engine
