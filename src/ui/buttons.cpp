#include "ui/buttons.h"

#include "engine/layout.h"
#include "storage/sound_effects.h"
#include "ui/game_pad_controller.h"
#include "ui/images.h"

namespace pelmora {

PlayListRef UsualClickSound() {
    return GetPlayList(SoundEffects::SystemOk);
}

void BindPad(CommonView& view, const std::vector<GamePad::Button>& buttons, const std::function<void()>& action) {
    const auto* pad = buttons.empty() ? nullptr : GetDataBagValue<GamePadController>(view);
    if (!pad) return;
    for (const auto& button : buttons) view.Disposables() += pad->ButtonDown(button, view, action);
    auto showIcon = [pad, &view, button = buttons.front(), guide = engine::Handle<engine::SceneObject>()]() mutable {
        if (guide) guide->SetActive(pad->ShowsIcons());
        if (!pad->ShowsIcons()) return;
        if (!guide) {
            guide = CreateView("Prefabs/UI/GamePadGuide", view.Object());
            if (view.GetComponent<engine::LayoutGroup>()) {  // it goes before what is in the button's row
                guide->GetComponent<engine::LayoutElement>()->IgnoreLayout = false;
                guide->SetAsFirstSibling();
            }
        }
        SetGamePadIconImage(*guide->GetComponent<engine::Image>(), button, pad->Pad.IsSwapButtons());
    };
    showIcon();
    view.Disposables() += pad->IconsChanged().Subscribe(std::move(showIcon));
}

}  // namespace pelmora
