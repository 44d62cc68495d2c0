#include "dungeon/core/run/room_changes.h"

#include "drama/help_ids.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/movements.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/musics.h"
#include "storage/sound_effects.h"

namespace pelmora {

void OnPlayerMoving(Loc from, Loc to, MainSystem& sys) {
    auto* room = sys.Floor().FindRoom(to);
    if (!room) return OnPassageMoving(to, sys);
    sys.Floor().InRoom(from) ? UpdateEnemyVisible(room, to, sys) : OnRoomEntering(*room, to, sys);
}
bool OnPlayerMoved(Loc from, Loc to, MainSystem& sys) {
    auto* room = sys.Floor().FindRoom(to);
    const bool wasInRoom = sys.Floor().InRoom(from);
    if (room && !wasInRoom) OnRoomEntered(*room, sys);
    return wasInRoom != (room != nullptr);
}

void OnPlayerCarried(const Room* from, MainSystem& sys) {
    const Loc loc = sys.Player().Loc();
    UpdateSpotlight(loc, sys);
    auto* room = sys.Floor().FindRoom(loc);
    if (!room) return OnPassageMoving(loc, sys);
    if (room == from) return UpdateEnemyVisible(sys);
    OnRoomEntering(*room, loc, sys);
    OnRoomEntered(*room, sys);
}

void OnRoomEntering(Room& room, Loc playerNextLoc, MainSystem& sys) {
    if (!sys.Player().IsBlindness())
        for (const auto& item : sys.FieldItems)
            if (room.IsInside(item->Loc)) item->OnDiscovered(false);
    UpdateEnemyVisible(&room, playerNextLoc, sys);
    UpdateFieldItemVisible(sys);
    sys.Floor().MappingModel->VisitRoom(room, sys.Player().IsBlindness());
}

namespace {
void OnEnemyHouseEntered(const Room& room, MainSystem& sys) {
    sys.Message(RunTexts::EnemyHouse);
    if (sys.Audio) pelmora::Play(sys, GetPlayList(Musics::BgmEnemyHouse));
    for (auto* enemy : CollectEnemyInRoom(room, sys)) {
        enemy->WakeUpLightSleepIf(100, sys.Random());
        if (enemy->IsStatusSleepFamily()) continue;  // deep sleep lasts
        enemy->PlayWalk(sys.Player().IsStatus(StatusType::Stealth) ? Dir::S : enemy->Toward(sys.Player()));
    }
    RevealFloorEnemyAll(sys);
    if (sys.State() == GameState::Act) ReserveHelpIf(GameState::Act, HelpIdGetter::EnemyHouseEntered, sys);
}
}  // namespace

void OnRoomEntered(Room& room, MainSystem& sys) {
    if (sys.Dungeon().FloorNumber < 1) return;
    const bool isFirstTime = !std::exchange(room.IsEntered, true);
    if (room.IsEnemyHouse && isFirstTime) return OnEnemyHouseEntered(room, sys);

    const bool isTutorial = sys.Dungeon().IsTutorial() && sys.Dungeon().FloorNumber == 1;
    if (isTutorial && sys.Floor().IsStairsRoom(room)) return;
    for (auto* enemy : CollectEnemyInRoom(room, sys)) {
        if (isTutorial || (sys.Dungeon().IsPuzzle() && enemy->StrategyType != StrategyType::Sleep)) {
            enemy->RemoveStatusSleepFamily();
            enemy->SetActCount(0);
        } else if (!sys.Dungeon().IsPuzzle()) {
            enemy->WakeUpLightSleepIf(sys.DungeonSettingMaster().EnemyWakeUpProbabilityOnRoomEntered, sys.Random());
        }
    }
}

void OnPassageMoving(Loc playerNextLoc, MainSystem& sys) {
    UpdateEnemyVisible(nullptr, playerNextLoc, sys);
    if (!sys.Player().IsBlindness())
        for (const auto& item : sys.FieldItems)
            if (Loc(item->Loc).IsNeighbor(playerNextLoc)) item->OnDiscovered(false);
    sys.Floor().MappingModel->VisitPassage(playerNextLoc, sys.Player().IsBlindness());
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
        if (target.IsQuad() ? CanPlaceQuadCharacter(target, loc, sys) : CanPlaceCharacter(loc, true, sys)) return loc;
    }
    if (target.IsPlayer() && IsPlayerStandingOnWater(sys))
        for (const Loc loc : sys.Floor().CollectRoomCellLocs())
            if (CanPlaceCharacter(loc, true, sys)) return loc;
    return target.Loc();
}

Routine WarpInternal(CharacterBase& target, Loc loc, MainSystem& sys) {
    sys.Play(SoundEffects::EffectWarp);
    co_await CAction::Warp(target);
    co_await Seconds(0.36f);
    target.UpdateLoc(loc);
    target.IsPlayer() ? OnPlayerCarried(nullptr, sys) : UpdateEnemyVisible(sys);
    co_await Seconds(0.4f);
}
}  // namespace

Routine Warp(CharacterBase& target, MainSystem& sys) {
    return WarpInternal(target, CalcWarpLoc(target, sys), sys);
}
Routine WarpStairsRoom(MainSystem& sys) {
    const auto* room = sys.Floor().FindRoom(sys.Floor().StairsLoc());
    if (!room || room->RoomCellLocs.empty()) return {};
    for (int tries = 0; tries < 20; tries++) {
        const Loc loc = room->RandomRoomCellLoc(sys.Random());
        if (CanPlaceCharacter(loc, true, sys)) return WarpInternal(sys.Player(), loc, sys);
    }
    for (const Loc loc : room->RoomCellLocs)
        if (CanPlaceCharacter(loc, true, sys)) return WarpInternal(sys.Player(), loc, sys);
    return {};
}

bool IsPlayerInEnemyHouse(const MainSystem& sys) {
    const auto* room = sys.Floor().FindRoom(sys.Player().Loc());
    return room && room->IsEnemyHouse;
}
bool IsPlayerStandingOnWater(const MainSystem& sys) {
    return sys.Floor().IsWaterCell(sys.Player().Loc());
}

}  // namespace pelmora
