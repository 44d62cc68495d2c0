/*
 * Drives views and widgets with simulated touches and checks the events they raise and the state
 * they leave behind. Most tests open a piece of markup on a stage, find objects by name, then tap,
 * drag or hold and compare a text log with the expected order of events. For the common views the
 * log is filled by the handlers that Listen subscribes, and these last as long as the Scope it
 * returns is kept. The settings test goes through a bound model in both directions, and the tinted
 * widgets are judged by the colour state of their images.
 */
#include "stage.h"
#include "ui/buttons.h"
#include "ui/view.h"
#include "ui/widgets.h"

namespace pelmora {
namespace {

// Everything that a view tells, in order.
Scope Listen(CommonView& view, std::string& log) {
    // The handlers keep a reference to the log, so the string has to live at least as long as the
    // returned Scope.
    Scope all;
    all += view.Press().Subscribe([&log](CommonView&, bool down) { log += down ? "down " : "up "; });
    all += view.ShortClick().Subscribe([&log](CommonView&) { log += "short "; });
    all += view.Hold().Subscribe([&log](CommonView&) { log += "hold "; });
    all += view.Click().Subscribe([&log](CommonView&) { log += "click "; });
    return all;
}

struct TouchStage : Stage {
    TouchStage() {
        // The sheet is 900 high in a window of 400, so there is something to scroll. The tile
        // covers the upper middle of the window, which puts its centre at {0, 100}.
        Open(R"(<group name="panel"><group with="scroll" content="sheet" at="center" size="400 400">
            <image name="sheet" color="#000000" at="top" size="400 900">
              <image name="tile" at="top" size="200 200" color="#FFFFFF"/></image></group></group>)");
        tile = &Find("tile").AddComponent<CommonTangibleView>();
        scope = Listen(*tile, log);
        Wait();
    }
    CommonTangibleView* tile;
    std::string log;
    // Declared after the log and therefore destroyed before it, while the string that the handlers
    // refer to still exists.
    Scope scope;
};

TEST(Touch, AHoldThatIsNeverReleasedEndsWithItsHelper) {
    Stage stage;
    const auto listener = std::make_shared<int>();
    Subscription listening;
    {
        HoldHelper helper;
        // The subscription is kept outside the block, so the count below can fall to one only if
        // the end of the helper lets go of the handler's copy.
        listening = helper.OnEvent().Subscribe([listener](auto) { ++*listener; });
        helper.OnPress(true);
        stage.Wait(60);
    }
    EXPECT_EQ(*listener, 1);
    EXPECT_EQ(listener.use_count(), 1);  // a waiting coroutine would keep it
}

TEST(Touch, AViewTellsTapsAndHoldsApart) {
    TouchStage s;
    // A touch of 6 is still a short click and one of 30 is a hold. The wait of 20 in the next test
    // is a hold as well, so the limit lies between 6 and 20.
    s.Tap(s.tile->Object(), 6);
    EXPECT_EQ(s.log, "down up short click ");  // in the tick of the release
    s.log.clear();
    s.Tap(s.tile->Object(), 30);
    EXPECT_EQ(s.log, "down hold up click ");
}

TEST(Touch, ScrollingLeavingAndDisabledPanelsGiveNoClick) {
    TouchStage s;
    // Both ends of this drag lie on the tile, so it is the scrolling that takes the click away and
    // not the leaving.
    s.Drag({0, 100}, {0, 160});
    EXPECT_EQ(s.log, "down up ");
    s.log.clear();
    s.Down(s.tile->Object().Rect()->WorldRect().Center());
    s.Wait(20);
    s.Move({190, -190});  // off the tile, which takes the rest away
    s.Up({190, -190});
    EXPECT_EQ(s.log, "down hold up ");
    s.log.clear();
    auto& panel = s.Find("panel").AddComponent<CommonPanel>();
    panel.SetIsEnabled(false);
    s.Tap(s.tile->Object());
    EXPECT_EQ(s.log, "");
    const TaskSource<> work;
    // The panel is already off here and the work fails, yet the task must end with true and leave
    // the panel on, as the last tap shows.
    const auto done = panel.DisableWhileTask(work.Task());
    work.TrySetException(std::make_exception_ptr(std::runtime_error("lost")));
    EXPECT_TRUE(done.Result());
    s.Tap(s.tile->Object());
    EXPECT_EQ(s.log, "down up short click ");
}

TEST(Touch, AButtonClicksOnceForATapAndNotWhileItIsOff) {
    Stage s;
    s.Open(R"(<group><MainButton name="ok" at="center" size="300 88" text="Bake"/></group>)");
    auto& button = s.Find("ok").AddComponent<CommonButton>();
    std::string log;
    const auto scope = Listen(button, log);
    EXPECT_EQ(button.Label(), "Bake");
    s.Tap(button.Object());
    button.SetInteractable(false);
    s.Tap(button.Object());
    button.SetInteractable(true);
    button.UIButton()->Press();  // as a pad does
    // Three attempts give two clicks, since the tap on the inactive button adds nothing. The
    // button also tells no press and no short click, although Listen subscribes to those too.
    EXPECT_EQ(log, "click click ");
}

struct Settings : BindableBase {
    Property<bool> Lamp{false};
    Property<float> Music{0.5f};
    Property<std::string> Name{"Rusk"};
};
// The names of the parts must match those in the markup that the test writes, and the registered
// name must match the one given to CreateView.
class SettingsView final : public View<Settings> {
    Part<CommonToggle> _lamp{this, "lamp"};
    Part<engine::Slider> _music{this, "music"};
    Part<engine::InputField> _name{this, "name"};
    void Bind(Settings& settings) override {
        Edit(_lamp, settings.Lamp);
        Edit(_music, settings.Music);
        Edit(_name, settings.Name);
    }
};
REGISTER_VIEW(SettingsView, "Settings");

TEST(Touch, WhatThePlayerSetsReachesTheModelAndBack) {
    Stage s;
    s.Write("Settings", R"(<group with="column" size="600 600" at="center">
        <Setting text="Lamp"><CheckBox name="lamp"/></Setting> <Setting text="Music"><Slider name="music"/></Setting> <Input name="name"/></group>)");
    const auto settings = std::make_shared<Settings>();
    auto& view = *CreateView("Settings", s.Canvas()).GetComponent<SettingsView>();
    view.SetDataContext(settings);
    s.Wait(2);
    s.Tap(s.Find("lamp"));
    EXPECT_TRUE(settings->Lamp);
    // There is no wait before the check, so a change of the model has to reach the toggle at once.
    settings->Lamp = false;
    EXPECT_FALSE(s.Find("lamp").GetComponent<engine::Toggle>()->IsOn());
    const auto knob = s.Find("handle").Rect()->WorldRect().Center();
    // From the middle at 0.5, a pull of 400 in a group 600 wide goes past the end, and the value
    // stops at 1.
    s.Drag(knob, knob + engine::Vec2{400, 0});
    EXPECT_EQ(settings->Music, 1);
    s.Tap(s.Find("typed"));
    s.engine->Input().Type("!");
    s.Wait();
    EXPECT_EQ(settings->Name.Value(), "Rusk!");
}

// ── tinted widgets

TEST(Widgets, TintEverythingOnThemAndKnowWhetherTheyAreHeld) {
    Stage s;
    s.Open(
        R"(<image name="b" with="circle-button" reach="50" at="center" size="100 100" color="#FFFFFF"><image name="icon" color="#FFFFFF" touch="false"/></image>)");
    auto& button = *s.Find("b").GetComponent<CircleButton>();
    auto& icon = *s.Find("icon").GetComponent<engine::Image>();
    std::string log;
    const auto presses = OnPressAsObservable(button).Subscribe([&](bool down) { log += down ? "down " : "up "; });
    // The corner lies inside the square image but about 63.6 from its centre, beyond the reach of
    // 50. The next touch, at {10, 10}, is only about 14 away.
    s.Down({45, 45});  // a corner
    EXPECT_FALSE(button.Pressed());
    s.Up({45, 45});
    s.Down({10, 10});
    s.Wait(10);
    EXPECT_TRUE(button.Pressed() && button.InPointer());
    EXPECT_FLOAT_EQ(icon.State.r, 0.7f);
    // Leaving the button ends InPointer only. Pressed lasts until the release, wherever that
    // happens.
    s.Move({200, 0});
    EXPECT_TRUE(button.Pressed());
    EXPECT_FALSE(button.InPointer());
    s.Up({200, 0});
    EXPECT_FALSE(button.Pressed());
    EXPECT_EQ(log, "down up ");
}

TEST(Widgets, AToggleBringsItsHiddenGraphicsBack) {
    Stage s;
    s.Open(R"(<image name="t" with="tinted-toggle" at="center" size="100 100" color="#FFFFFF" check="mark">
        <image name="mark" color="#FFFFFF" touch="false"><image name="under" color="#FFFFFF" touch="false"/></image></image>)");
    // This image is a child of the one named by check, so the test covers hidden graphics below
    // the mark too.
    const auto& under = *s.Find("under").GetComponent<engine::Image>();
    EXPECT_EQ(under.State.a, 0);
    s.Tap(s.Find("t"));
    EXPECT_EQ(under.State.a, 1);
    s.Tap(s.Find("t"));
    EXPECT_EQ(under.State.a, 0);
}

TEST(Widgets, AToggleCanLookPressedWithoutATouch) {
    Stage s;
    auto& toggle =
        *s.Open(R"(<image with="tinted-toggle" color="#FFFFFF"><image name="icon" color="#FFFFFF"/></image>)")
             .GetComponent<Toggle>();
    // The colour is read without a tick in between, so the tint has to be applied immediately.
    const auto shade = [&](bool isPressed) {
        toggle.SetPressedColor(isPressed);
        return s.Find("icon").GetComponent<engine::Image>()->State.r;
    };
    EXPECT_EQ(shade(true), .7f);
    EXPECT_EQ(toggle.TargetGraphic->State.r, 1);  // it follows the selection state only
    EXPECT_EQ(shade(false), 1);
    toggle.SetInteractable(false);
    // Being inactive outranks the pressed look: .5 and not .7.
    EXPECT_EQ(shade(true), .5f);
}

}  // namespace
}  // namespace pelmora
