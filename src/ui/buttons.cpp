#include "ui/buttons.h"

#include "platform/game_pad_controller.h"
#include "ui/images.h"

namespace pelmora {

void BindPad(CommonView& view, const std::vector<GamePad::Button>& buttons, const std::function<void()>& action) {
    const auto* pad = buttons.empty() ? nullptr : GetDataBagValue<GamePadController>(view);
    if (!pad) return;
    for (const auto& button : buttons) view.Disposables() += pad->ButtonDown(button, view, action);
    if (!pad->ShowsIcons()) return;
    auto& guide = CreateView("Prefabs/UI/GamePadGuide", view.Object());
    SetGamePadIconImage(*guide.GetComponent<engine::Image>(), buttons.front(), pad->Pad.IsSwapButtons());
}

}  // namespace pelmora
