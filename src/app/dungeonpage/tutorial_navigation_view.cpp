#include "engine/animator.h"
#include "engine/graphic.h"
#include "ui/view.h"
#include "ui/widgets.h"

namespace pelmora {

// A frame around a button, with a word beside it.
class TutorialNavigationView final : public CommonView, public ITutorialNavigation {
    Part<> _square{this, "square"}, _circle{this, "circle"}, _guide{this, "guide"}, _tail{this, "tail"};
    Part<engine::Text> _message{this, "message"};

    void StartNavigation(engine::SceneObject&, NavigationType type,
                         const std::optional<std::string>& message) override {
        (type == NavigationType::Circle ? _circle : _square)->SetActive(true);
        GetComponent<engine::Animator>()->SetTrigger("Grow");
        const bool speaks = !message.value_or("").empty();
        _guide->GetComponent<engine::CanvasGroup>()->Alpha = speaks;
        if (speaks) _message->SetText(*message);
    }

    // Above the button, and on the side where the screen has room.
    void SetGuideBalloonLayout(bool isLeftHanded) override {
        const float side = isLeftHanded ? 1 : 0, outward = isLeftHanded ? 1 : -1;
        auto& rect = *_guide->Rect();
        rect.SetPivot({side, 0});
        rect.SetAnchors({side, 1}, {side, 1});
        rect.SetAnchoredPosition({outward * 14, 4});
        _tail->Rect()->SetAnchoredPosition({outward * 30, 0});
        _tail->SetLocalScale({-outward, 1});
    }
};
REGISTER_VIEW(TutorialNavigationView, "Prefabs/UI/TutorialNavigation");

}  // namespace pelmora
