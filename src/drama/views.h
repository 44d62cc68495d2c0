// How a scene looks. Whoever plays one makes this view and gives it a drama::Scene; all else follows the view models:
//     auto& view = *CreateView("Prefabs/UI/DramaView", parent).GetComponent<SceneView>();
//     view.SetDataContext(scene);
// Pictures and windows have the names that the elements give them, below "Drama/": a person is a portrait (portrait.h),
// a message's background a template in content/views/Drama, and else a picture that the text stands on.
#pragma once
#include "drama/view_models.h"
#include "ui/buttons.h"
#include "ui/content_control.h"
#include "ui/view.h"

namespace pelmora {

class SceneView final : public View<drama::Scene> {
public:
    // The player wants to go on: a touch anywhere, A or B. Choices tell their own messages instead.
    const Subject<>& Tapped() const { return _tapped; }
    // The skip button; it shows only after AllowSkip.
    const Subject<CommonView&>& Skipped() const { return _skip->Click(); }
    void AllowSkip() { _skip->SetIsVisible(true); }
    // Vanishes at once, and for half a second keeps from what lies below the press that was meant for the last line.
    void Leave();

protected:
    void Bind(drama::Scene& scene) override;
    void StartInternal() override;

private:
    void ShowBackground(const std::string& name);
    Part<> _scene{this, "scene"};  // all but the skip button
    Part<engine::Image> _color{this, "color"};
    Part<engine::CanvasGroup> _picture{this, "picture"};
    Part<engine::Button> _tap{this, "tap"};
    Part<ContentControl> _elements{this, "elements"};
    Part<CommonButton> _skip{this, "skip"};
    Subject<> _tapped;
};

}  // namespace pelmora
