#include "dungeon/core/main_system.h"

namespace pelmora {

void MainSystem::ExecutePlayerUseItem(ItemRef, ItemRef) {}
void MainSystem::ExecutePlayerUseFootItem(FieldItemRef, ItemRef) {}
void MainSystem::ExecutePlayerIdentifyItem(ItemRef, ItemRef, FieldItemRef) {}
void MainSystem::ExecutePlayerIdentifyFootItem(ItemRef, FieldItemRef) {}
void MainSystem::ExecutePlayerThrowItem(ItemRef, bool) {}
void MainSystem::ExecutePlayerThrowFootItem(FieldItemRef, bool) {}
void MainSystem::ExecutePlayerShoot() {}
void MainSystem::ExecutePlayerPutItem(ItemRef) {}
void MainSystem::ExecutePlayerSwapItem(ItemRef, FieldItemRef) {}
void MainSystem::ExecutePlayerTakeFootItem(FieldItemRef) {}
void MainSystem::ExecutePlayerFireTrapByFootCommand(FieldTrapRef) {}
void MainSystem::ExecutePlayerEncounterMimic(FieldItemRef) {}
void MainSystem::OnItemIdentifiedDirectly(int32_t) {}
bool MainSystem::AddPlayerItem(ItemRef) {
    return {};
}
bool MainSystem::DropItemToFloor(FieldItemRef, Loc) {
    return {};
}
bool MainSystem::DropItemToFloor(int32_t, int32_t, Loc) {
    return {};
}

}  // namespace pelmora
