#include "dungeon/core/main_system.h"

#include "dungeon/actors/player.h"

namespace pelmora {

void MainSystem::OnPlayerMoving(Loc, Loc) {}
void MainSystem::OnRoomEntering(Room&, Loc, bool) {}
void MainSystem::OnRoomEntered(Room&, Loc, bool) {}
Routine MainSystem::Warp(CharacterBase&) {
    return {};
}
Routine MainSystem::WarpPlayer() {
    return {};
}
Routine MainSystem::WarpStairsRoom() {
    return {};
}

bool MainSystem::IsPlayerStandingOnWater() const {
    return _floor->IsWaterCell(_player->Loc());
}
bool MainSystem::OnPlayerMoved(Loc from, Loc to) {
    return _floor->FindRoom(from) != _floor->FindRoom(to);
}

}  // namespace pelmora
