#pragma once
#include "ui/buttons.h"

namespace pelmora {

class GamePadController;

// The buttons under a question whose "yes" destroys something. Keys and pad begin on the first button, the harmless
// one; left and right move the frame, and A presses what is framed. After a touch, the first press only shows the
// frame.
class CarefulButtons final : public TypedBehaviour {
protected:
    void Start() override;
    void LateStep() override;

private:
    CommonButton* Chosen() const;
    engine::Handle<GamePadController> _pad;
    engine::Handle<engine::SceneObject> _frame;
    size_t _index = 0;
};

}  // namespace pelmora
