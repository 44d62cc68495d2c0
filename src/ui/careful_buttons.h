#pragma once
#include "ui/buttons.h"

namespace pelmora {

class GamePadController;

// Around what the confirm key would press; null, or something that a touch cannot reach: nowhere. The frame is the part
// ChoiceFrame of a template.
void PlaceChoiceFrame(engine::SceneObject& frame, engine::SceneObject* chosen);

// Buttons of which one must not be pressed by mistake. Keys and pad begin on the first, the harmless one; the arrows
// move the frame to the one that lies that way, and A presses what is framed. After a touch, the first press only shows
// the frame.
class CarefulButtons final : public TypedBehaviour {
protected:
    void Start() override;
    void LateStep() override;

private:
    std::vector<CommonButton*> Shown() const;
    CommonButton* Chosen() const;
    void Move(engine::Vec2 way);
    engine::Handle<GamePadController> _pad;
    engine::Handle<engine::SceneObject> _frame;
    size_t _index = 0;
};

}  // namespace pelmora
