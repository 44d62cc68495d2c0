#include <gtest/gtest.h>
#include <SDL.h>

#include <cstring>
#include <fstream>

#include "engine/device.h"
#include "engine/driver_threads.h"
#include "engine/events.h"
#include "engine/graphic.h"
#include "engine/input.h"
#include "engine/scroll.h"
#include "engine/templates.h"
#include "engine/window_events.h"
#include "storage/temporary_folder.h"
#include "ui/element_kinds.h"

static constexpr SDL_TouchID kTouchpad = 7;
// In place of SDL's own, which knows only the devices of this machine.
SDL_TouchDeviceType SDL_GetTouchDeviceType(SDL_TouchID device) {
    return device == kTouchpad ? SDL_TOUCH_DEVICE_INDIRECT_RELATIVE : SDL_TOUCH_DEVICE_DIRECT;
}

namespace pelmora::engine {
namespace {

struct Clicks : Component, IPointerClick {
    void OnPointerClick(PointerEvent& e) override { places.push_back(e.Position); }
    std::vector<Vec2> places;
};

struct Window : testing::Test {
    void Push(const std::function<void(SDL_Event&)>& fill) {
        SDL_Event e{};
        fill(e);
        SDL_PushEvent(&e);
    }
    void Tick(int ticks = 1) {
        while (ticks-- > 0) {
            events.Pump();
            engine.Tick();
        }
    }
    void Key(SDL_Keycode key, bool isDown) {
        Push([&](SDL_Event& e) { e.type = isDown ? SDL_KEYDOWN : SDL_KEYUP, e.key.keysym.sym = key; });
        Tick();
    }
    void Press(SDL_Keycode key) { Key(key, true), Key(key, false); }
    void PushNumber(int printed, bool isDown) {  // of the number pad
        Push([&](SDL_Event& e) {
            e.type = isDown ? SDL_KEYDOWN : SDL_KEYUP;
            e.key.keysym.scancode = SDL_Scancode(SDL_SCANCODE_KP_1 + printed - 1);
        });
    }
    // Places are those of the canvas.
    void MoveMouse(Vec2 to) {
        Push([&](SDL_Event& e) {
            e.type = SDL_MOUSEMOTION, e.motion.x = int(360 + to.x), e.motion.y = int(640 - to.y);
        });
        Tick();
    }
    void MouseButton(Vec2 at, bool isDown) {
        Push([&](SDL_Event& e) {
            e.type = isDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP, e.button.button = SDL_BUTTON_LEFT;
            e.button.x = int(360 + at.x), e.button.y = int(640 - at.y);
        });
        Tick();
    }
    // A part of the game's own views, in the middle of the canvas.
    SceneObject& Open(const std::string& xml) {
        std::ofstream(folder.Path + "/View.xml") << xml;
        engine.Templates().AddFolder(folder.Path);
        AddElementKinds(engine.Templates());
        auto& view = engine.Templates().Create("View", engine.Canvas());
        Tick(2);
        return view;
    }

    Window() { hasDriverThreads = true; }

    TemporaryFolder folder;
    Engine engine{{.assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views", .hasWindow = true}};
    Screen screen{engine, {.hidden = true}};
    WindowEvents events{engine, screen};
};

TEST_F(Window, MouseTouchAndKeysArriveWhereTheyWereMade) {
    auto& clicks = engine.Canvas().AddComponent<Clicks>();
    engine.Canvas().AddComponent<Image>();
    for (const auto type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP})
        Push(
            [&](SDL_Event& e) { e.type = type, e.button.button = SDL_BUTTON_LEFT, e.button.x = 360, e.button.y = 40; });
    Tick(3);
    for (const auto type : {SDL_FINGERDOWN, SDL_FINGERUP})
        Push([&](SDL_Event& e) { e.type = type, e.tfinger.x = .25f, e.tfinger.y = .5f; });
    Push([](SDL_Event& e) { e.type = SDL_KEYDOWN, e.key.keysym.sym = SDLK_x; });
    Tick(5);
    EXPECT_EQ(clicks.places, (std::vector<Vec2>{{0, 600}, {-180, 0}}));
    EXPECT_TRUE(engine.Input().IsHeld(Control::X));
    Push([](SDL_Event& e) { e.type = SDL_WINDOWEVENT, e.window.event = SDL_WINDOWEVENT_FOCUS_LOST; });
    Tick();
    EXPECT_FALSE(engine.Input().IsHeld(Control::X));
    Push([](SDL_Event& e) { e.type = SDL_QUIT; });
    Tick();
    EXPECT_TRUE(engine.Device().IsQuitting());
}

TEST_F(Window, FingersOnATouchpadTouchNothingButMoveTheMouse) {
    const auto& clicks = engine.Canvas().AddComponent<Clicks>();
    engine.Canvas().AddComponent<Image>();
    const auto finger = [&](Uint32 type) {
        Push(
            [&](SDL_Event& e) { e.type = type, e.tfinger.touchId = kTouchpad, e.tfinger.x = .25f, e.tfinger.y = .5f; });
        Tick();
    };
    finger(SDL_FINGERDOWN);
    MouseButton({90, 40}, true), MouseButton({90, 40}, false);
    finger(SDL_FINGERUP);
    EXPECT_EQ(clicks.places, (std::vector<Vec2>{{90, 40}}));
}

TEST_F(Window, KeysMeanTheSameOnEveryKeyboard) {
    constexpr struct {
        SDL_Scancode place;
        SDL_Keycode printed;
        Control meant;
    } keys[] = {
        {SDL_SCANCODE_W, SDLK_z, Control::W},          // French
        {SDL_SCANCODE_A, SDLK_q, Control::A},          // French
        {SDL_SCANCODE_SEMICOLON, SDLK_m, Control::M},  // French
        {SDL_SCANCODE_D, SDLK_e, Control::D},          // Dvorak
        {SDL_SCANCODE_B, SDLK_x, Control::X},          // Dvorak
        {SDL_SCANCODE_X, 0x447, Control::X},           // Russian
    };
    for (const auto& key : keys)
        for (const bool isDown : {true, false}) {
            Push([&](SDL_Event& e) {
                e.type = isDown ? SDL_KEYDOWN : SDL_KEYUP;
                e.key.keysym.scancode = key.place, e.key.keysym.sym = key.printed;
            });
            Tick();
            EXPECT_EQ(engine.Input().IsHeld(key.meant), isDown) << SDL_GetScancodeName(key.place);
        }
}

TEST_F(Window, TheNumberPadWalksInEightDirections) {
    constexpr std::pair<std::string_view, std::string_view> steps[] = {
        {"+7", "UpLeft"},  {"+9", "UpRight"},   {"-7", "UpRight"},     {"+8", "Up"},
        {"-8", "UpRight"}, {"-9", ""},          {"+4", "Left"},        {"-4+7", "UpLeft"},
        {"-7+8", "Up"},    {"-8+9", "UpRight"}, {"-9+3", "RightDown"}, {"-3+1", "DownLeft"},
        {"-1", ""},        {"+8", "Up"},        {"+6", "UpRight"},     {"-8", "Right"},
        {"-6+5", "V"},     {"-5", ""}};
    const auto held = [&] {
        std::string all;
        for (const auto control : {Control::Up, Control::Right, Control::Down, Control::Left, Control::V})
            if (engine.Input().IsHeld(control)) all += NameOf(control);
        return all;
    };
    for (const auto& [keys, way] : steps) {
        const auto before = held();
        for (std::size_t i = 0; i < keys.size(); i += 2) PushNumber(keys[i + 1] - '0', keys[i] == '+');
        for (int tick = 0; tick < 4; tick++) {  // none goes a third way
            Tick();
            EXPECT_TRUE(held() == way || held() == before || held().empty()) << keys << " " << held();
        }
        EXPECT_EQ(held(), way) << keys;
    }
}

TEST_F(Window, TheWheelAndTheBarScrollAList) {
    auto& list = *Open(R"(<image with="scroll" at="center" size="600 400" content="rows" bar="bar">
        <group name="rows" at="top" size="100% 1200"/><ScrollBar name="bar" at="right" size="10 100%"/></image>)")
                      .GetComponent<ScrollRect>();
    const auto turnWheel = [&](float notches) {
        Push([&](SDL_Event& e) { e.type = SDL_MOUSEWHEEL, e.wheel.preciseY = notches; });
        Tick(60);
        return list.VerticalNormalizedPosition();
    };
    MoveMouse({0, 0});
    EXPECT_NEAR(turnWheel(-2), .8f, .01f);
    EXPECT_NEAR(turnWheel(5), 1, .01f);  // no further than its top
    MoveMouse({0, 500});
    EXPECT_NEAR(turnWheel(-2), 1, .01f);

    const Rect bar = list.VerticalScrollbar->Object().Rect()->WorldRect(),
               handle = list.VerticalScrollbar->HandleRect->WorldRect();
    const Vec2 grip = handle.Center() + Vec2{0, 30};
    MouseButton(grip, true);
    EXPECT_NEAR(list.VerticalNormalizedPosition(), 1, .01f);  // taken off its middle, the handle does not jump
    MoveMouse(grip - Vec2{80, (bar.h - handle.h) / 2});
    EXPECT_NEAR(list.VerticalNormalizedPosition(), .5f, .01f);
    MoveMouse({0, -600});
    MouseButton({0, -600}, false);
    MoveMouse(grip);
    EXPECT_NEAR(list.VerticalNormalizedPosition(), 0, .01f);
}

TEST_F(Window, AFieldTakesTypedTextAndTheClipboard) {
    auto& field = *Open(R"(<Input at="center"/>)").GetComponentInChildren<InputField>();
    const auto type = [&](const char* text, Uint32 kind = SDL_TEXTINPUT) {
        Push(
            [&](SDL_Event& e) { e.type = kind, std::strcpy(kind == SDL_TEXTINPUT ? e.text.text : e.edit.text, text); });
        Tick();
    };
    EXPECT_FALSE(SDL_IsTextInputActive());
    MouseButton({}, true), MouseButton({}, false);
    EXPECT_TRUE(SDL_IsTextInputActive());
    type("a");
    type("ぱ", SDL_TEXTEDITING);
    EXPECT_EQ(field.TextComponent->GetText(), "aぱ|");
    type("パン");
    EXPECT_EQ(field.TextComponent->GetText(), "aパン|");
    Press(SDLK_LEFT), Press(SDLK_BACKSPACE);
    EXPECT_EQ(field.Text(), "aン");

    SDL_SetClipboardText("-\n-");
    Key(SDLK_LCTRL, true), Press(SDLK_v), Press(SDLK_c), Key(SDLK_LCTRL, false);
    EXPECT_EQ(field.Text(), "a--ン");
    EXPECT_EQ(engine.Device().Clipboard(), "a--ン");
    PushNumber(4, true), type("4"), PushNumber(4, false), type("2");
    EXPECT_EQ(field.Text(), "a--42ン");
    Press(SDLK_RETURN);
    EXPECT_FALSE(SDL_IsTextInputActive());
}

TEST_F(Window, APadIsFoundReadAndLetGoOfWhenItIsPulledOut) {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");  // a hidden window never has the focus
    const auto& input = engine.Input();
    Tick();
    const int others = input.PadCount();
    const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                 SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(device, 0) << SDL_GetError();
    Tick(2);
    ASSERT_EQ(input.PadCount(), others + 1);
    SDL_Joystick* pad = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(device));
    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_Y, 1);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTY, -32768);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTX, 16384);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 32767);
    Tick(3);
    EXPECT_TRUE(input.IsHeld(Control::PadY));
    EXPECT_TRUE(input.IsHeld(Control::PadRT));
    EXPECT_EQ(input.Value(Control::StickUp), 1);
    EXPECT_EQ(input.Value(Control::StickDown), 0);
    EXPECT_NEAR(input.Value(Control::StickRight), .5f, .01f);
    SDL_JoystickDetachVirtual(device);
    Tick(3);
    EXPECT_EQ(input.PadCount(), others);
    EXPECT_FALSE(input.IsHeld(Control::PadY) || input.IsHeld(Control::StickUp));
}

TEST_F(Window, SeveralPadsWorkAsOne) {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    const auto& input = engine.Input();
    const auto attach = [&] {
        const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                     SDL_CONTROLLER_BUTTON_MAX, 0);
        Tick(2);
        return SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(device));
    };
    const auto isWalking = [&] { return input.IsHeld(Control::StickLeft) && input.IsHeld(Control::PadB); };
    SDL_Joystick *const played = attach(), *const worn = attach();
    ASSERT_TRUE(played && worn) << SDL_GetError();
    SDL_JoystickSetVirtualAxis(played, SDL_CONTROLLER_AXIS_LEFTX, -32768);
    SDL_JoystickSetVirtualButton(played, SDL_CONTROLLER_BUTTON_B, 1);
    Tick(2);
    for (int i = 0; i < 300; i++) {
        SDL_JoystickSetVirtualAxis(worn, SDL_CONTROLLER_AXIS_LEFTX, i % 2 ? -9700 : -10000);
        SDL_JoystickSetVirtualAxis(worn, SDL_CONTROLLER_AXIS_RIGHTX, i % 2 ? -9700 : -10000);
        SDL_JoystickSetVirtualButton(worn, SDL_CONTROLLER_BUTTON_B, i == 0);
        SDL_JoystickUpdate();
    }
    Tick(3);
    EXPECT_TRUE(isWalking());
    Key(SDLK_x, true);  // nothing waits behind all the trembling
    EXPECT_TRUE(input.IsHeld(Control::X));
    for (SDL_Joystick* pad : {worn, played}) {
        for (int i = 0; i < SDL_NumJoysticks(); i++)
            if (SDL_JoystickGetDeviceInstanceID(i) == SDL_JoystickInstanceID(pad)) {
                SDL_JoystickDetachVirtual(i);
                break;
            }
        Tick(3);
        EXPECT_EQ(isWalking(), pad == worn);
    }
}

TEST(Screen, DoesNotOpenWhereNobodySeesIt) {
    for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY", "SDL_VIDEODRIVER"}) unsetenv(name);
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);  // as other tests have set it
    Engine engine{{.assetFolder = BINARY_DIR "/assets"}};
    EXPECT_THROW(Screen{engine}, std::runtime_error);
}

TEST(Device, OpensOnlyAddressesOfTheWeb) {
    Device device;
    for (const char* url : {"file:///etc/passwd", "javascript:alert(1)", "xdg-open", "-h", ""})
        EXPECT_FALSE(device.OpenUrl(url)) << url;
    EXPECT_TRUE(device.OpenUrl("https://example.com/?a=$(b)"));
    EXPECT_TRUE(device.OpenUrl("mailto:rusk@example.com"));
}

}  // namespace
}  // namespace pelmora::engine
