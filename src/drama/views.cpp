#include "drama/views.h"

#include <algorithm>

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
    Follow(scene.Position, [this](engine::Vec2 at) { _elements->Object().Rect()->SetAnchoredPosition({at.x, -at.y}); });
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
    const auto on = [&](GamePad::Button button, std::function<void()> action) {
        Disposables() += pad->ButtonDown(button, *this, std::move(action));
    };
    on(GamePad::ButtonType::Ok, [this] { Tap(); });
    on(GamePad::ButtonType::Cancel, [this] { _tapped.OnNext(); });
    on(GamePad::DPadButtonType::Up, [this] { MoveCursor(-1); });
    on(GamePad::DPadButtonType::Down, [this] { MoveCursor(1); });
}

std::vector<CommonButton*> SceneView::Choices() const {
    auto choices = _elements->Object().GetComponentsInChildren<CommonButton>();
    const auto height = [](const CommonButton* choice) { return choice->Object().Rect()->WorldRect().Center().y; };
    std::ranges::sort(choices, std::greater(), height);  // from the top, in whatever order they were added
    return choices;
}

// A choice is taken only when the cursor stands on it, so that tapping through the talk chooses nothing by accident.
// After a pause, the first press shows the cursor.
void SceneView::Tap() {
    for (auto* choice : Choices())
        if (Engine().Events().Selected() == &choice->Object()) return choice->UIButton()->Press();
    if (!Engine().Input().IsHammered()) MoveCursor(1);
    _tapped.OnNext();
}

void SceneView::MoveCursor(int step) {
    const auto choices = Choices();
    if (choices.empty()) return;
    const auto count = int(choices.size());
    int now = step > 0 ? -1 : count;
    for (int i = 0; i < count; i++)
        if (Engine().Events().Selected() == &choices[size_t(i)]->Object()) now = i;
    Engine().Events().SetSelected(&choices[size_t((now + step + count) % count)]->Object());
}

}  // namespace pelmora
