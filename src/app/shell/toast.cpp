#include "app/shell/toast.h"

#include <algorithm>

namespace pelmora {

void Toast::Show(const std::string& text) {
    Object().GetComponentInChildren<engine::Text>()->SetText(text);
    _ticks = 120;
}

void Toast::LateStep() {
    if (_ticks > 0) --_ticks;
    auto& alpha = GetComponent<engine::CanvasGroup>()->Alpha;
    alpha = std::clamp(alpha + (_ticks > 0 ? .1f : -.1f), 0.f, 1.f);
}

}  // namespace pelmora
