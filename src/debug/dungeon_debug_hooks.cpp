#include "debug/dungeon_debug_hooks.h"

#include "base/serializer.h"
#include "debug/debug_records.h"
#include "debug/test_floors.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/floor_changes.h"
#include "dungeon/core/run/run_ends.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/view/map_view.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "engine/graphic.h"
#include "masterdata/master_repository.h"
#include "platform/app_info.h"

namespace pelmora {

void DungeonDebugHooks::SetLapRecord() const {
    Sys.Dungeon().SetLapRecordSeconds(Sys.Dungeon().FloorNumber, Sys.PlayTimer.ElapsedSeconds());
}

void DungeonDebugHooks::Debug_MoveNextFloor() const {
    if (Sys.State() != GameState::WaitInput) return Sys.Msg().Message("キャラクター行動中はフロア遷移できません");
    if (Sys.Dungeon().IsBottomFloor()) return Sys.Msg().Message("フロア最下層なので遷移できません");
    SetLapRecord();
    Sys.StartCoroutine(Sys.Floors->DownStairsIterator());
}
void DungeonDebugHooks::Debug_MoveDebugFloor(int32_t floorNumber) const {
    if (Sys.State() != GameState::WaitInput) return;
    Sys.Dungeon().CreateTestFloor = CreateTestFloor;
    Sys.MoveNextFloor(floorNumber);
}
void DungeonDebugHooks::Debug_CompleteDungeon() const {
    SetLapRecord();
    const auto complete = [](MainSystem& sys) -> Routine {
        co_await sys.Ends->ShowDungeonRewardIterator(sys.Dungeon().Master.FloorCount);
        co_await sys.Ends->CompleteDungeonIterator();
    };
    Sys.StartCoroutine(complete(Sys));
    Sys._gameState = GameState::None;  // no turn runs meanwhile
}

void DungeonDebugHooks::Debug_ApplyStatusEnemyAll(StatusType type, int32_t turns) const {
    for (auto* enemy : Sys.GetEnemies()) enemy->ForceApplyStatus(type, turns);
}
void DungeonDebugHooks::Debug_RemoveStatusAllEnemyAll() const {
    for (auto* enemy : Sys.GetEnemies()) enemy->RemoveStatusAll();
}
void DungeonDebugHooks::Debug_ApplyStatusPlayer(StatusType type, int32_t turns) const {
    Sys.Player().ForceApplyStatus(type, turns);
}
void DungeonDebugHooks::Debug_RemoveStatusAllPlayer() const {
    Sys.Player().RemoveStatusAll();
}

void DungeonDebugHooks::Debug_GiveEquipItemToPlayer() const {
    for (const auto& master : Sys.MasterGetter().Masters.Items())
        if (master.Type == ItemCategoryType::Weapon || master.Type == ItemCategoryType::Shield)
            AddPlayerItem(Sys.ItemFactory.Create(master, {}, Sys.Random()), Sys);
}
void DungeonDebugHooks::Debug_GiveItems(const std::vector<int32_t>& itemMasterIds) const {
    const auto flags = std::exchange(Sys.ItemFactory.IdentificationFlags, ItemIdentificationType::All);
    for (const int32_t id : itemMasterIds)
        if (const auto* master = Sys.MasterGetter().Masters.GetItem(id))
            AddPlayerItem(Sys.ItemFactory.Create(*master, {}, Sys.Random()), Sys);
    Sys.ItemFactory.IdentificationFlags = flags;
}

void DungeonDebugHooks::ApplyConfig(const DebugConfig& config) const {
    if (std::exchange(Sys.Config.Debug, config) == config) return;
    Sys.Global.Camera->GetComponent<engine::Camera>()->Size =
        Vec2{Config::ViewWidth, Config::ViewHeight} * (float(config.ViewCols) / Config::ViewCols);
    Sys.Player().SyncCameraPosition();
}
bool DungeonDebugHooks::ToggleMinimap() const {
    auto& layer = Sys._layers->GetLayer(Layer::Minimap);
    layer.SetActive(!layer.ActiveSelf());
    return layer.ActiveSelf();
}

std::string DungeonDebugHooks::CreateDebugDungeonInterruptionDataJson() const {
    const auto& device = engine::Engine::Current().Device();
    const DebugInfo info{std::string(kVersion), std::string(kBuildNumber), device.Model(), device.OperatingSystem()};
    return ToJson(DebugDungeonInterruptionData{info, ToInterruptionData(Sys)});
}

}  // namespace pelmora
