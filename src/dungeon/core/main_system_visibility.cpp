#include "dungeon/core/main_system.h"

#include "dungeon/actors/player.h"

namespace pelmora {

void MainSystem::UpdateFieldItemVisible() {}
void MainSystem::UpdateFieldTrapVisible() {}
void MainSystem::UpdateMinimap() {
    _mapView->MiniMap.UpdateIconAll(*this);
}
void MainSystem::ForgetMinimap() {}
void MainSystem::RevealFloorEnemyAll() {}
void MainSystem::RevealFloorItemAll() {}
void MainSystem::UpdateSpotlight(Loc loc) {
    _mapView->UpdateSpotlight(loc, IsPlayerBlindness());
}
void MainSystem::UpdatePassageSpotlightPosition(Vec3 position) {
    _mapView->UpdatePassageSpotlightPosition(position);
}
void MainSystem::OnPlayerStatusAdded(StatusType) {}
void MainSystem::OnPlayerStatusRemoved(StatusType) {}
Routine MainSystem::PostPlayerStatusAdded(StatusType) {
    return {};
}

void MainSystem::UpdateEnemyVisible(const Room*, Loc) {}
void MainSystem::UpdateEnemyVisible() {
    UpdateEnemyVisible(_floor->FindRoom(_player->Loc()), _player->Loc());
}
bool MainSystem::IsVisibleFromPlayer(Loc, Loc) const {
    return true;
}
bool MainSystem::InScreen(const CharacterBase& target) const {
    return target.Loc().ChebyshevDistance(_player->Loc()) <= 4;
}

// Somebody in a room sees far.
bool MainSystem::CanSkipEnemyMoveAnimation(Loc from, Loc to, Loc playerLoc) const {
    const int32_t sight = _floor->InRoom(playerLoc) || _player->IsStatus(StatusType::RevealEnemy) ? 5 : 1;
    return from.ChebyshevDistance(playerLoc) > sight && to.ChebyshevDistance(playerLoc) > sight;
}

// Whoever is struck looks at the attacker, unless it is blind or has somebody else before it.
void MainSystem::TurnAroundTargetIfNeeded(CharacterBase& target, const CharacterBase& actor) {
    if (&target == &actor || !target.IsPlayer() || target.IsBlindness()) return;
    if (!FindEnemy(target.Front())) target.TurnAround(actor);
}

}  // namespace pelmora
