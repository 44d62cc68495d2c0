#include "engine/graphic.h"
#include "ui/common_view.h"
#include "ui/view_registry.h"
#include "ui/widgets.h"

namespace pelmora {

// A frame around a button and, if there is something to say, a balloon beside it.
class TutorialNavigationView final : public CommonView, public ITutorialNavigation {
    Part<engine::Image> _square{this, "square"}, _circle{this, "circle"};
    Part<engine::CanvasGroup> _guide{this, "guide"};
    Part<> _rightHanded{this, "right-handed"}, _leftHanded{this, "left-handed"};
    Part<engine::Text> _text{this, "text"};

public:
    void StartNavigation(engine::SceneObject&, NavigationType type,
                         const std::optional<std::string>& message) override {
        (type == NavigationType::Circle ? _circle : _square)->Object().SetActive(true);
        _guide->Alpha = message && !message->empty() ? 1 : 0;
        if (_guide->Alpha > 0) _text->SetText(*message);
    }
    void SetGuideBalloonLayout(bool isLeftHanded) override {
        _rightHanded->SetActive(!isLeftHanded);
        _leftHanded->SetActive(isLeftHanded);
        auto& guide = *_guide->Object().Rect();
        const float side = isLeftHanded ? 1 : 0;
        guide.SetPivot({side, 0});
        guide.SetAnchors({side, 1}, {side, 1});
        guide.SetAnchoredPosition({20, -26});
    }
};
REGISTER_VIEW(TutorialNavigationView, "Prefabs/UI/TutorialNavigation");

}  // namespace pelmora
