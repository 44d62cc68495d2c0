// How a scene looks. Whoever plays one makes this view and gives it a drama::Scene; all else follows the view models:
//     auto& view = *CreateView("Prefabs/UI/DramaView", parent).GetComponent<SceneView>();
//     view.SetDataContext(scene);
// Pictures and windows have the names that the elements give them, below "Drama/": a background or narration is a
// picture, a person is a portrait (portrait.h), and a message's background is a template in content/views/Drama.
#pragma once
#include "drama/view_models.h"
#include "ui/buttons.h"
#include "ui/view.h"

namespace pelmora {

class SceneView final : public View<drama::Scene> {
public:
    // Beside the choices, which tell their own messages: the player wants to go on (a touch anywhere, A or B), or
    // wants to see nothing more of it. The button for that shows only when it is allowed.
    const Subject<>& Tapped() const { return _tapped; }
    const Subject<CommonView&>& Skipped() const { return _skip->Click(); }
    void AllowSkip() { _skip->SetIsVisible(true); }

protected:
    void Bind(drama::Scene& scene) override;
    void StartInternal() override;

private:
    void ShowPicture(const std::string& name);
    void Choose(int step);
    engine::SceneObject* Chosen() const;  // with the pad
    Part<engine::Image> _color{this, "color"};
    Part<engine::CanvasGroup> _picture{this, "picture"};
    Part<engine::Button> _tap{this, "tap"};
    Part<> _elements{this, "elements"};
    Part<CommonButton> _skip{this, "skip"};
    Subject<> _tapped;
};

}  // namespace pelmora
