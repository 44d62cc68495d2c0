#include "dungeon/core/main_system.h"

namespace pelmora {

bool MainSystem::PopupEnemyIfNeeded() {
    return {};
}
Enemy* MainSystem::PlaceEnemy(int32_t, Loc, Dir, bool) {
    return {};
}
int32_t MainSystem::GetPlaceableEnemyRemainCount() const {
    return {};
}
std::vector<int32_t> MainSystem::PickUpSummonEnemyIds(int32_t, bool) {
    return {};
}
std::optional<int32_t> MainSystem::PickUpEnemyTransformationId(const std::function<bool(const EnemyMaster&)>&, bool) {
    return {};
}
Routine MainSystem::DivideEnemy(Enemy&, int32_t, Loc, bool) {
    return {};
}
void MainSystem::PassiveEnemyActionIf() {}
void MainSystem::ReserveBlastEnemy(const EnemyList&, bool) {}
bool MainSystem::PutCountdownEventIf() {
    return {};
}
bool MainSystem::DropItemFromProbability(const EnemyMaster&, Loc, int32_t, bool) {
    return {};
}
bool MainSystem::DropCrystalFromProbability(const EnemyMaster&, Loc, bool) {
    return {};
}
bool MainSystem::StepEnemyCrystalDropCountdown() {
    return {};
}
ItemRef MainSystem::ChooseDropItemOrNull(const EnemyMaster&) {
    return {};
}
bool MainSystem::DrawCaptureEnemy(const Enemy&, DeathCauseType) {
    return {};
}
void MainSystem::IncreaseEnemyKilledCount(int32_t) {}
void MainSystem::OnBossDied(const EnemyMaster&) {}

Routine MainSystem::OnCaptureEnemyIfExists(bool) {
    return {};
}

}  // namespace pelmora
