#include "dungeon/core/main_system.h"

#include "dungeon/actors/act_updater.h"

namespace pelmora {

void MainSystem::StartPlayerDeath() {}
Routine MainSystem::EscapeDungeonIterator(SkillEscapeDungeonType) {
    return {};
}
Routine MainSystem::CompleteDungeonIterator() {
    return {};
}
void MainSystem::GameEnd(DungeonResultType) {}
DungeonInterruptionData MainSystem::ToInterruptionData() const {
    return {};
}
void MainSystem::SaveInterruptionData(const DungeonInterruptionData&) {}

void MainSystem::ResultAdventure() {
    _actUpdater->Clear();
    _gameState = GameState::None;
    _executeTcs.TrySetResult();
}

}  // namespace pelmora
