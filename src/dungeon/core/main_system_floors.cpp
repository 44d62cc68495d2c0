#include "dungeon/actors/act_updater.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/field_objects.h"

namespace pelmora {

void MainSystem::SetFloor(std::unique_ptr<pelmora::Floor> floor) {
    _mapView.reset();
    _layers.RemoveAllLayer();
    _floor = std::move(floor);
    auto& stage = *Global.KinetraView->Parent();
    auto* minimapFrame = _uiView ? _uiView->MinimapFrame() : nullptr;
    _layers.CreateAllLayer(stage, minimapFrame ? *minimapFrame : stage);
    _mapView = std::make_unique<MapView>(*_floor, _layers);
}

void MainSystem::CleanupFloor() {
    _actUpdater->Clear();
    _pictures = std::make_unique<RoutineRunner>();
    _jobQueue.clear();
    _enemies.clear();
    _removedOnTurn.clear();
    _capturedEnemiesOnTurn.clear();
    for (const auto& enemy : _everybody) enemy->Dispose();
    _everybody.clear();
    _mapView.reset();
    _layers.RemoveAllLayer();
    FieldItems.clear();
    FieldTraps.clear();
    FieldTips.clear();
}

void MainSystem::MoveNextFloor(int32_t, bool, bool, bool) {}
Routine MainSystem::ConfirmDownStairsIterator(GameState) {
    return {};
}

}  // namespace pelmora
