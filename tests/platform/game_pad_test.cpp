#include <gtest/gtest.h>

#include "engine/engine.h"
#include "engine/selectable.h"
#include "gamemodels/option_model.h"
#include "storage/temporary_folder.h"
#include "ui/game_pad_controller.h"

namespace pelmora {
namespace {

using engine::Control;
using In = GamePad::InGameButtonType;
using Menu = GamePad::ButtonType;
using Way = GamePad::DPadButtonType;

struct Stage {
    Stage() {
        target.AddComponent<engine::RectTransform>();
        target.AddComponent<engine::Image>();
        for (const auto& binding : GamePad::Bindings())
            scope += controller.ButtonDown(binding.Button).Subscribe([this, button = binding.Button] {
                told.push_back(button);
            });
    }
    void Hold(std::initializer_list<Control> controls, int ticks = 1) {
        for (const auto control : controls) engine.Input().Set(control, 1);
        while (ticks-- > 0) engine.Tick();
    }
    void Release(std::initializer_list<Control> controls) {
        for (const auto control : controls) engine.Input().Set(control, 0);
        engine.Tick();
    }
    std::vector<GamePad::Button> Press(Control control) {
        told.clear();
        Hold({control});
        Release({control});
        return told;
    }
    const std::string folder = testing::TempDir() + "game_pad";
    OptionModel options{std::make_shared<LocalFolderStorage>(folder)};
    engine::Engine engine;
    GamePadController& controller = engine.Canvas().AddComponent<GamePadController>(engine.Input(), options);
    engine::SceneObject& target = engine.Canvas().AddChild("target");
    std::vector<GamePad::Button> told;
    Scope scope;
};
using Buttons = std::vector<GamePad::Button>;

TEST(GamePad, KeysAndButtonsHaveTheSameNames) {
    Stage s;
    EXPECT_EQ(s.Press(Control::X), Buttons({In::InGameAttack, Menu::A}));
    EXPECT_EQ(s.Press(Control::Return), Buttons({Menu::A}));
    EXPECT_EQ(s.Press(Control::PadB), Buttons({In::InGameDash, Menu::B}));
    EXPECT_EQ(s.Press(Control::W), Buttons({Way::Up}));
    s.Hold({Control::PadA});
    EXPECT_EQ(s.Press(Control::X), Buttons());  // it is down already
    s.Release({Control::PadA});
    s.controller.Pad.SwapButtons(true);
    EXPECT_EQ(s.Press(Control::PadB), Buttons({In::InGameAttack, Menu::A}));
    EXPECT_EQ(s.Press(Control::PadX), Buttons({In::InGameTurn, Menu::Y}));
    EXPECT_EQ(s.Press(Control::X), Buttons({In::InGameAttack, Menu::A}));
    s.options.IsUseGamePad = false;
    EXPECT_EQ(s.Press(Control::PadX), Buttons());
    EXPECT_EQ(s.Press(Control::X), Buttons({In::InGameAttack, Menu::A}));
}

TEST(GamePad, APressThatSwapsTheButtonsIsNotReadAgain) {
    Stage s;
    s.options.IsUseGamePad = true;
    s.scope += s.controller.ButtonDown(Menu::A).Subscribe([&] { s.options.SwapButtons = !s.options.SwapButtons; });
    for (const auto decides : {Control::PadA, Control::PadB}) {
        s.told.clear();
        s.Hold({decides}, 5);
        s.Release({decides});
        EXPECT_EQ(s.told, Buttons({In::InGameAttack, Menu::A}));
    }
}

TEST(GamePad, NamesTheKeysOfAButtonAndCanLeaveOutThoseOfARun) {
    Stage s;
    auto& pad = s.controller.Pad;
    using Keys = std::vector<std::string_view>;
    EXPECT_EQ(pad.GetKeyBindings(Menu::A), Keys({"X", "Return"}));
    EXPECT_EQ(pad.GetKeyBindings(Menu::LT), Keys());
    pad.InGameEnabled = false;
    EXPECT_EQ(pad.GetKeyBindings(In::InGameAttack), Keys());
    EXPECT_EQ(s.Press(Control::X), Buttons({Menu::A}));
}

TEST(GamePad, AHeldDirectionRepeats) {
    Stage s;
    std::vector<int> ticks;
    for (int tick = 1; tick <= 50; tick++) {
        s.Hold({Control::StickDown});
        if (!std::exchange(s.told, {}).empty()) ticks.push_back(tick);
    }
    EXPECT_EQ(ticks, (std::vector{1, 32, 39, 46}));
}

TEST(GamePad, ADirectionThatIsHeldWhenADialogComesUpMovesNothingThere) {
    Stage s;
    s.Hold({Control::StickDown}, 20);  // walking
    s.controller.StopRepeating();
    s.told.clear();
    s.Hold({Control::StickDown}, 50);
    EXPECT_EQ(s.told, Buttons());
    s.Release({Control::StickDown});
    EXPECT_EQ(s.Press(Control::StickDown), Buttons({Way::Down}));
}

TEST(GamePad, ActsOnlyWhereAFingerCould) {
    Stage s;
    int pressed = 0;
    s.scope += s.controller.ButtonDown(Menu::A, *s.target.Rect(), [&] { pressed++; });
    s.Press(Control::PadA);
    EXPECT_EQ(pressed, 1);
    auto& cover = s.engine.Canvas().AddChild("cover");
    cover.AddComponent<engine::RectTransform>();
    cover.AddComponent<engine::Image>();
    s.Press(Control::PadA);
    EXPECT_EQ(pressed, 1);
    cover.Destroy();
    s.target.SetActive(false);
    s.Press(Control::PadA);
    s.target.Destroy();
    s.Press(Control::PadA);
    EXPECT_EQ(pressed, 1);
}

TEST(GamePad, TheStickPointsInEightDirections) {
    Stage s;
    const std::tuple<float, float, std::optional<Dir>> cases[] = {
        {.2f, .2f, {}},  {.3f, 0, {}},    {.31f, 0, Dir::E}, {0, 1, Dir::N},    {-1, 0, Dir::W}, {-1, -.1f, Dir::W},
        {0, -1, Dir::S}, {1, 1, Dir::NE}, {-1, 1, Dir::NW},  {-1, -1, Dir::SW}, {1, -1, Dir::SE}};
    for (const auto& [x, y, dir] : cases) {
        const std::pair<Control, float> stick[] = {
            {Control::StickRight, x}, {Control::StickLeft, -x}, {Control::StickUp, y}, {Control::StickDown, -y}};
        for (const auto& [control, push] : stick) s.engine.Input().Set(control, std::max(push, 0.f));
        s.engine.Tick();
        s.engine.Tick();
        EXPECT_EQ(s.controller.TryGetAxis(*s.target.Rect()), dir) << x << " " << y;
        s.Hold({Control::PadRB});
        const bool isDiagonal = dir && int(*dir) % 2 == 1;
        EXPECT_EQ(s.controller.TryGetAxis(*s.target.Rect()).has_value(), isDiagonal) << x << " " << y;
        s.Release({Control::PadRB});
    }
}

TEST(GamePad, TellsWhenAButtonGoesDownAndWhenItIsLetGo) {
    Stage s;
    std::string log;
    const auto tell = [&](bool isPressed) { log += isPressed ? "down " : "up "; };
    auto& button = s.target.AddComponent<engine::Button>();
    {
        const Scope held = s.controller.ButtonPress(Menu::A, tell);
        const Scope pressed = s.controller.PressButtonPress(Menu::B, button, tell);
        s.Press(Control::PadA);
        s.Press(Control::PadB);
        EXPECT_EQ(log, "down up down up ");
        s.target.SetActive(false);
        s.Press(Control::PadB);
        EXPECT_EQ(log, "down up down up up ");
    }
    s.Press(Control::PadA);
    EXPECT_EQ(log, "down up down up up ");
}

TEST(GamePad, BindingsAreReadFromAFileUnlessItIsMalformed) {
    Stage s;
    TemporaryFolder folder;
    LocalFolderStorage storage(folder.Path);
    auto& pad = s.controller.Pad;
    pad.LoadInternal(storage);
    const std::string defaults = storage.Read("KeyConfig.txt");
    EXPECT_TRUE(defaults.starts_with("\xEF\xBB\xBFInGameButton+InGameAttack Pad:A X\n"));
    for (const char* fault : {"MenuButton+Q X", "MenuButton+B Pad:Q", "MenuButton+B A B C D E"}) {
        storage.Write("KeyConfig.txt", std::string("MenuButton+A Z\n") + fault);
        pad.LoadInternal(storage);
        EXPECT_EQ(s.Press(Control::Z), Buttons()) << fault;
    }
    storage.Write("KeyConfig.txt", "\r\nMenuButton+A Z Pad:LS\r\n");
    pad.LoadInternal(storage);
    EXPECT_EQ(s.Press(Control::Z), Buttons({Menu::A}));
    EXPECT_EQ(s.Press(Control::PadLS), Buttons({Menu::A}));
    EXPECT_EQ(s.Press(Control::X), Buttons({In::InGameAttack}));
    storage.Write("KeyConfig.txt", defaults);
    pad.LoadInternal(storage);
    pad.SaveInternal(storage);
    EXPECT_EQ(storage.Read("KeyConfig.txt"), defaults);
}

}  // namespace
}  // namespace pelmora
