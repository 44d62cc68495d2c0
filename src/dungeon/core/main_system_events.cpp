#include "dungeon/core/main_system.h"

namespace pelmora {

Routine MainSystem::PlayHelpIf(int32_t) {
    return {};
}
void MainSystem::ReserveHelpIf(GameState, int32_t) {}
bool MainSystem::TransferDramaQueue(GameState) {
    return {};
}
bool MainSystem::ExistsPlayHelp() const {
    return {};
}
Routine MainSystem::ShowAlarmIterator() {
    return {};
}
Routine MainSystem::AttributeChangerTransformation(Enemy&, bool) {
    return {};
}

}  // namespace pelmora
