#include "drama/views.h"

#include "engine/scene_helpers.h"
#include "engine/templates.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

REGISTER_VIEW(SceneView, "Prefabs/UI/DramaView");

void SceneView::Bind(drama::Scene& scene) {
    Follow(scene.Background.Color,
           [this](const auto& color) { _color->Tint = color.value_or(engine::Color{0, 0, 0, 0}); });
    Follow(scene.Background.Image, [this](const std::string& name) { ShowBackground(name); });
    Follow(scene.Background.Opacity, [this](float opacity) { _picture->Alpha = opacity; });
    Follow(scene.Position, [this](engine::Vec2 at) { _scene->Rect()->SetAnchoredPosition({at.x, -at.y}); });
    Follow(scene.Size, [this](engine::Vec2 size) { _scene->Rect()->SetSizeDelta(size); });
    if (const auto* name = _scene->FindDeep("name"))  // the game's own template has none
        Follow(scene.Name, [text = name->GetComponent<engine::Text>()](const std::string& now) { text->SetText(now); });
    Show(_elements, scene.Root);
}

// All pictures of the sheet, one above the other.
void SceneView::ShowBackground(const std::string& name) {
    auto& place = _picture->Object();
    engine::DestroyChildren(place);
    if (name.empty()) return;
    for (const auto& sprite : Engine().Assets().Sprites("Drama/" + name))
        Engine().Templates().Create("Drama/Background", place).GetComponent<engine::Image>()->Picture = sprite;
}

// ── what the player does

void SceneView::StartInternal() {
    View::StartInternal();
    Disposables() += _tap->Clicked().Subscribe([this] { _tapped.OnNext(); });
    const auto* pad = GetDataBagValue<GamePadController>(*this);
    if (!pad) return;
    for (const auto button : {GamePad::ButtonType::Ok, GamePad::ButtonType::Cancel})
        Disposables() += pad->ButtonDown(button, *this, [this] { _tapped.OnNext(); });
}

void SceneView::Leave() {
    Object().AddComponent<engine::CanvasGroup>().Alpha = 0;
    OnSuccess(Delay(TimeSpan::FromSeconds(0.5), CancelOnDestroy()), [this] { Object().Destroy(); }).FireAndForget();
}

}  // namespace pelmora
