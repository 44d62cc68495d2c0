#include "app/dungeonpage/clear_icons.h"

#include <algorithm>

#include "ui/images.h"

namespace pelmora {

void ClearIcons::Show(const DungeonClearStatus& status, std::optional<SealType> sealed) {
    const bool isPerfect =
        sealed == SealType::All && std::all_of(status.begin(), status.end(), [](auto flag) { return flag.second; });
    const auto lit = Engine().Assets().Sprite(isPerfect ? "ui/star/rainbow" : "ui/star/gold");
    const auto unlit = Engine().Assets().Sprite("ui/star/off");
    auto flag = status.begin();
    for (auto* star : Object().GetComponentsInChildren<engine::Image>(true))
        SetSprite(*star, flag == status.end() ? nullptr : flag++->second ? lit : unlit);
}

}  // namespace pelmora
