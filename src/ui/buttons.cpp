#include "ui/buttons.h"

#include "platform/game_pad_controller.h"
#include "ui/images.h"

namespace pelmora {

void BindPad(CommonView& view, GamePad::Button button, std::function<void()> action) {
    const auto* pad = GetDataBagValue<GamePadController>(view);
    if (!pad) return;
    view.Disposables() += pad->ButtonDown(button, view, std::move(action));
    if (!pad->ShowsIcons()) return;
    auto& guide = CreateView("Prefabs/UI/GamePadGuide", view.Object());
    SetGamePadIconImage(*guide.GetComponent<engine::Image>(), button, pad->Pad.IsSwapButtons());
}

}  // namespace pelmora
