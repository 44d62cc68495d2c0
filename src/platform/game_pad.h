#pragma once
#include <cstdint>
#include <variant>

namespace pelmora {

namespace engine {
class Selectable;
}

// How the game names the controls of a pad, whatever they are bound to.
struct GamePad {
    enum class ButtonType : int32_t { B = 0, A = 1, Y = 2, X = 3, LB = 4, RB = 5, Back = 6, Start = 7, LT = 8, RT = 9, LS = 10, RS = 11, Cancel = 0, Ok = 1, Sort = 3, DramaAllSkip = 7 };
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
};

// What buttons on the screen ask of the pad; found in the data bag.
struct IGamePadButtons {
    // Held, while the target can be clicked.
    virtual bool ButtonPressed(GamePad::InGameButtonType button, engine::Selectable& target) = 0;

protected:
    ~IGamePadButtons() = default;
};

}  // namespace pelmora
