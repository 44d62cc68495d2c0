#include "drama/help_ids.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/movements.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/musics.h"
#include "storage/sound_effects.h"

namespace pelmora {

void MainSystem::OnPlayerMoving(Loc from, Loc to) {
    auto* room = _floor->FindRoom(to);
    if (!room) return OnPassageMoving(to);
    _floor->InRoom(from) ? UpdateEnemyVisible(room, to) : OnRoomEntering(*room, to);
}
bool MainSystem::OnPlayerMoved(Loc from, Loc to) {
    auto* room = _floor->FindRoom(to);
    const bool wasInRoom = _floor->InRoom(from);
    if (room && !wasInRoom) OnRoomEntered(*room);
    return wasInRoom != (room != nullptr);
}

void MainSystem::OnRoomEntering(Room& room, Loc playerNextLoc) {
    if (!_player->IsBlindness())
        for (const auto& item : FieldItems)
            if (room.IsInside(item->Loc)) item->OnDiscovered(false);
    UpdateEnemyVisible(&room, playerNextLoc);
    UpdateFieldItemVisible();
    _floor->MappingModel->VisitRoom(room, _player->IsBlindness());
}

namespace {
void OnEnemyHouseEntered(const Room& room, MainSystem& sys) {
    sys.Message(RunTexts::EnemyHouse);
    if (sys.Audio) pelmora::Play(sys, GetPlayList(Musics::BgmEnemyHouse));
    for (auto* enemy : sys.CollectEnemyInRoom(room)) {
        enemy->WakeUpLightSleepIf(100, sys.Random());
        if (enemy->IsStatusSleepFamily()) continue;  // deep sleep lasts
        enemy->PlayWalk(sys.Player().IsStatus(StatusType::Stealth) ? Dir::S : enemy->Toward(sys.Player()));
    }
    sys.RevealFloorEnemyAll();
    if (sys.State() == GameState::Act) sys.ReserveHelpIf(GameState::Act, HelpIdGetter::EnemyHouseEntered);
}
}  // namespace

void MainSystem::OnRoomEntered(Room& room) {
    if (_dungeon->FloorNumber < 1) return;
    const bool isFirstTime = !std::exchange(room.IsEntered, true);
    if (room.IsEnemyHouse && isFirstTime) return OnEnemyHouseEntered(room, *this);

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

void MainSystem::OnPassageMoving(Loc playerNextLoc) {
    UpdateEnemyVisible(nullptr, playerNextLoc);
    if (!_player->IsBlindness())
        for (const auto& item : FieldItems)
            if (Loc(item->Loc).IsNeighbor(playerNextLoc)) item->OnDiscovered(false);
    _floor->MappingModel->VisitPassage(playerNextLoc, _player->IsBlindness());
}

// ── warps

namespace {
bool CanPlaceQuadCharacter(const CharacterBase& character, Loc loc, const MainSystem& sys) {
    return std::ranges::all_of(loc.Quad(), [&](Loc cell) {
        const bool isTaken =
            cell == sys.Player().Loc() || std::ranges::any_of(sys.GetEnemies(), [&](const Enemy* enemy) {
                return enemy != &character && enemy->IsOccupy(cell);
            });
        return !isTaken && sys.Floor().InRoomExcludeWallCell(cell) &&
               (character.CanMoveWater() || !sys.Floor().IsWaterCell(cell));
    });
}

Loc CalcWarpLoc(const CharacterBase& target, const MainSystem& sys) {
    std::vector<const Room*> rooms;
    for (const Room& room : sys.Floor().Rooms())
        if (!room.RoomCellLocs.empty()) rooms.push_back(&room);
    const auto leaveOut = [&](Loc loc) {  // unless nothing would be left
        if (rooms.size() > 1) std::erase_if(rooms, [&](const Room* room) { return room->IsInside(loc); });
    };
    leaveOut(target.Loc());
    if (!target.IsPlayer()) leaveOut(sys.Player().Loc());

    for (int tries = 0; tries < 30 && !rooms.empty(); tries++) {
        const Room* room = ChooseOne(rooms, sys.Random());
        const Loc loc = room->RandomRoomCellLoc(sys.Random());
        if (target.IsQuad() ? CanPlaceQuadCharacter(target, loc, sys) : sys.CanPlaceCharacter(loc, true)) return loc;
    }
    if (target.IsPlayer() && sys.IsPlayerStandingOnWater())
        for (const Loc loc : sys.Floor().CollectRoomCellLocs())
            if (sys.CanPlaceCharacter(loc, true)) return loc;
    return target.Loc();
}

Routine WarpInternal(CharacterBase& target, Loc loc, MainSystem& sys) {
    sys.Play(SoundEffects::EffectWarp);
    co_await CAction::Warp(target);
    co_await Seconds(0.36f);
    target.UpdateLoc(loc);
    if (target.IsPlayer()) {
        sys.UpdateSpotlight(loc);
        if (auto* room = sys.Floor().FindRoom(loc)) {
            sys.OnRoomEntering(*room, loc);
            sys.OnRoomEntered(*room);
        } else {
            sys.OnPassageMoving(loc);  // no room had a free cell
        }
    } else {
        sys.UpdateEnemyVisible();
    }
    co_await Seconds(0.4f);
}
}  // namespace

Routine MainSystem::Warp(CharacterBase& target) {
    return WarpInternal(target, CalcWarpLoc(target, *this), *this);
}
Routine MainSystem::WarpStairsRoom() {
    const auto* room = _floor->FindRoom(_floor->StairsLoc());
    if (!room || room->RoomCellLocs.empty()) return {};
    for (int tries = 0; tries < 20; tries++) {
        const Loc loc = room->RandomRoomCellLoc(Random());
        if (CanPlaceCharacter(loc, true)) return WarpInternal(*_player, loc, *this);
    }
    for (const Loc loc : room->RoomCellLocs)
        if (CanPlaceCharacter(loc, true)) return WarpInternal(*_player, loc, *this);
    return {};
}

bool MainSystem::IsPlayerStandingOnWater() const {
    return _floor->IsWaterCell(_player->Loc());
}

}  // namespace pelmora
