#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/movements.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/musics.h"
#include "storage/sound_effects.h"

namespace pelmora {

void MainSystem::OnPlayerMoving(Loc from, Loc to) {
    auto* room = _floor->FindRoom(to);
    if (!room) return OnPassageMoving(to);
    _floor->InRoom(from) ? OnRoomMoving(*room, to) : OnRoomEntering(*room, to);
}
bool MainSystem::OnPlayerMoved(Loc from, Loc to) {
    auto* room = _floor->FindRoom(to);
    const bool wasInRoom = _floor->InRoom(from);
    if (room && !wasInRoom) OnRoomEntered(*room, to);
    return wasInRoom != (room != nullptr);
}

void MainSystem::OnRoomEntering(Room& room, Loc playerNextLoc, bool) {
    if (!IsPlayerBlindness())
        for (const auto& item : FieldItems)
            if (room.IsInside(item->Loc)) item->OnDiscovered(false);
    UpdateEnemyVisible(&room, playerNextLoc);
    UpdateFieldItemVisible();
    _floor->MappingModel->VisitRoom(room, IsPlayerBlindness());
}

void MainSystem::OnRoomEntered(Room& room, Loc, bool isRestoreFromInterruption) {
    if (_dungeon->FloorNumber < 1 || isRestoreFromInterruption) return;
    const bool isFirstTime = !std::exchange(room.IsEntered, true);
    if (room.IsEnemyHouse && isFirstTime) return OnEnemyHouseEntered(room);

    const bool isTutorial = _dungeon->IsTutorial() && _dungeon->FloorNumber == 1;
    if (isTutorial && _floor->IsStairsRoom(room)) return;
    for (auto* enemy : CollectEnemyInRoom(room)) {
        if (isTutorial || (_dungeon->IsPuzzle() && enemy->StrategyType != StrategyType::Sleep)) {
            enemy->RemoveStatusSleepFamily();
            enemy->SetActCount(0);
        } else if (!_dungeon->IsPuzzle()) {
            enemy->WakeUpLightSleepIf(DungeonSettingMaster().EnemyWakeUpProbabilityOnRoomEntered, Random());
        }
    }
}

void MainSystem::OnEnemyHouseEntered(Room& room) {
    Message(RunTexts::EnemyHouse);
    if (Audio) pelmora::Play(*this, GetPlayList(Musics::BgmEnemyHouse));
    for (auto* enemy : CollectEnemyInRoom(room)) {
        enemy->WakeUpLightSleepIf(100, Random());
        enemy->PlayWalk(_player->IsStatus(StatusType::Stealth) ? Dir::S : enemy->Toward(*_player));
    }
    RevealFloorEnemyAll();
    if (_gameState == GameState::Act) ReserveHelpIf(GameState::Act, HelpIdGetter::EnemyHouseEntered);
}

void MainSystem::OnRoomMoving(Room& room, Loc playerNextLoc) {
    UpdateEnemyVisible(&room, playerNextLoc);
}
void MainSystem::OnPassageMoving(Loc playerNextLoc) {
    UpdateEnemyVisible(nullptr, playerNextLoc);
    if (!IsPlayerBlindness())
        for (const auto& item : FieldItems)
            if (Loc(item->Loc).IsNeighbor(playerNextLoc)) item->OnDiscovered(false);
    _floor->MappingModel->VisitPassage(playerNextLoc, IsPlayerBlindness());
}

// ── warps

Loc MainSystem::CalcWarpLoc(const CharacterBase& target) {
    std::vector<const Room*> rooms;
    for (const Room& room : _floor->Rooms())
        if (!room.RoomCellLocs.empty()) rooms.push_back(&room);
    const auto leaveOut = [&](Loc loc) {  // unless nothing would be left
        if (rooms.size() > 1) std::erase_if(rooms, [&](const Room* room) { return room->IsInside(loc); });
    };
    leaveOut(target.Loc());
    if (!target.IsPlayer()) leaveOut(_player->Loc());

    for (int tries = 0; tries < 30 && !rooms.empty(); tries++) {
        const Room* room = ChooseOne(rooms, Random());
        const Loc loc = room->RandomRoomCellLoc(Random());
        if (target.IsQuad() ? CanPlaceQuadCharacter(target, loc) : CanPlaceCharacter(loc, true)) return loc;
    }
    if (target.IsPlayer() && IsPlayerStandingOnWater())
        for (const Loc loc : _floor->CollectRoomCellLocs())
            if (CanPlaceCharacter(loc, true)) return loc;
    return target.Loc();
}

Routine MainSystem::WarpInternal(CharacterBase& target, Loc loc) {
    Play(SoundEffects::EffectWarp);
    co_await CAction::Warp(target);
    co_await Seconds(0.36f);
    target.UpdateLoc(loc);
    if (target.IsPlayer()) {
        UpdateSpotlight(loc);
        if (auto* room = _floor->FindRoom(loc)) {
            OnRoomEntering(*room, loc);
            OnRoomEntered(*room, loc);
        } else {
            OnPassageMoving(loc);  // there was no better place
        }
    } else {
        UpdateEnemyVisible();
    }
    co_await Seconds(0.4f);
}

Routine MainSystem::Warp(CharacterBase& target) {
    return WarpInternal(target, CalcWarpLoc(target));
}
Routine MainSystem::WarpStairsRoom() {
    const auto* room = _floor->FindRoom(_floor->StairsLoc());
    if (!room || room->RoomCellLocs.empty()) return {};
    for (int tries = 0; tries < 20; tries++) {
        const Loc loc = room->RandomRoomCellLoc(Random());
        if (CanPlaceCharacter(loc, true)) return WarpInternal(*_player, loc);
    }
    for (const Loc loc : room->RoomCellLocs)
        if (CanPlaceCharacter(loc, true)) return WarpInternal(*_player, loc);
    return {};
}

bool MainSystem::IsPlayerStandingOnWater() const {
    return _floor->IsWaterCell(_player->Loc());
}

}  // namespace pelmora
