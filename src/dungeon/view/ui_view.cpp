#include "dungeon/view/ui_view.h"

namespace pelmora {

UIView::UIView(engine::SceneObject& view) : _view(view) {}
void UIView::Init(MainSystem&) {}
void UIView::Update() {}
void UIView::ShowElapsedTime(bool) {}

}  // namespace pelmora
