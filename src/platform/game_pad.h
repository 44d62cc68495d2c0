// How the game names the controls of a pad, and which of them, and of the keyboard's keys, stand for each name.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <variant>
#include <vector>

namespace pelmora {

namespace engine {
class Input;
class Selectable;
enum class Control : uint8_t;
}  // namespace engine

class IStorage;

class GamePad {
public:
    // Named by their places: A is the lowest of the four, B right, X left, Y on top.
    enum class ButtonType : int32_t {
        B = 0,
        A = 1,
        Y = 2,
        X = 3,
        LB = 4,
        RB = 5,
        Back = 6,
        Start = 7,
        LT = 8,
        RT = 9,
        LS = 10,
        RS = 11,
        Cancel = 0,
        Ok = 1,
        Sort = 3,
        DramaAllSkip = 7
    };
    enum class InGameButtonType : int32_t {
        InGameAttack = 0,
        InGameDash = 1,
        InGameItem = 2,
        InGameTurn = 3,
        InGameShoot = 4,
        InGameSkew = 5,
        InGameMap = 6,
        InGameMenu = 7,
        InGameCrystal = 8,
        InGameStep = 9,
        InGameSearch = 10
    };
    enum class DPadButtonType : int32_t { Up = 100, Right = 101, Down = 102, Left = 103 };
    enum class IconOnlyButtonType : int32_t { StickL = 200, StickR = 201, UpDown = 202, LeftRight = 203 };
    using Button = std::variant<ButtonType, InGameButtonType, DPadButtonType, IconOnlyButtonType>;

    explicit GamePad(const engine::Input& input) : _input(input), _bindings(Bindings().begin(), Bindings().end()) {}

    // Those that are bound to something, in a fixed order. The others are never pressed.
    struct Binding {
        GamePad::Button Button;
        engine::Control Controls[4];
        std::string_view Name;  // in the file
    };
    static std::span<const Binding> Bindings();  // the defaults
    std::span<const Binding> CurrentBindings() const { return _bindings; }
    std::vector<std::string_view> GetKeyBindings(Button button) const;  // names of keys, without the pad's controls
    bool InGameEnabled = true;                                          // else the buttons of a run stand for nothing

    // A line for each button, with up to four controls: "MenuButton+A Pad:A X Return". Buttons without a line keep
    // their bindings. A malformed file is ignored, a missing one is written.
    static constexpr const char* FileName = "KeyConfig.txt";
    void LoadInternal(IStorage& storage);
    void SaveInternal(IStorage& storage) const;

    bool GetButton(Button button) const;      // held
    bool GetButtonDown(Button button) const;  // since this tick
    bool GetButtonUp(Button button) const;
    bool GetAnyButtonDown() const;
    float LeftVertical() const { return GetValue(DPadButtonType::Up) - GetValue(DPadButtonType::Down); }  // up is 1
    float LeftHorizontal() const { return GetValue(DPadButtonType::Right) - GetValue(DPadButtonType::Left); }
    bool IsStickPushed() const;  // the left one: not the arrows
    float RightVertical() const;
    float RightHorizontal() const;

    void SetIsUsed(bool isUsed) { _isUsed = isUsed; }  // else only the keyboard counts
    // A and B change places, and so do X and Y, for pads that are labelled the other way round.
    void SwapButtons(bool isSwap) { _isSwapped = isSwap; }
    bool IsSwapButtons() const { return _isSwapped; }

private:
    float GetValue(Button button) const;
    const Binding* TryGetBinding(Button button) const;
    template <class F>
    bool Any(Button button, F test) const;
    const engine::Input& _input;
    std::vector<Binding> _bindings;
    bool _isUsed = true, _isSwapped = false;
};

// What buttons on the screen ask of the pad; found in the data bag.
struct IGamePadButtons {
    // Held, while the target can be clicked.
    virtual bool ButtonPressed(GamePad::InGameButtonType button, engine::Selectable& target) = 0;

protected:
    ~IGamePadButtons() = default;
};

}  // namespace pelmora
