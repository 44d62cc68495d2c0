#include "drama/help_ids.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/map_view.h"
#include "dungeon/view/run_camera.h"
#include "masterdata/status_type.h"

namespace pelmora {

// ── enemies: who is in a room sees all of it, in a passage only those beside him

void MainSystem::UpdateEnemyVisible(const Room* room, Loc playerLoc) {
    const bool isBlind = _player->IsBlindness(), isRevealed = _player->IsStatus(StatusType::RevealEnemy);
    for (auto* enemy : _enemies) {
        const Loc loc = enemy->NextLoc;
        const bool isNear = room ? room->IsInsideIncludingOutside(loc) : playerLoc.IsNeighbor(loc);
        enemy->SetVisible(!isBlind && (isRevealed || isNear));
    }
    _mapView->MiniMap.UpdateEnemyIcon(*this);
}
void MainSystem::UpdateEnemyVisible() {
    UpdateEnemyVisible(_floor->FindRoom(_player->Loc()), _player->Loc());
}
bool MainSystem::IsVisibleFromPlayer(Loc target, Loc playerLoc) const {
    if (_player->IsBlindness()) return false;
    if (_player->IsStatus(StatusType::RevealEnemy)) return true;
    const auto* room = _floor->FindRoom(playerLoc);
    return room ? room->IsInsideIncludingOutside(target) : playerLoc.IsNeighbor(target);
}
bool MainSystem::InScreen(const CharacterBase& target) const {
    constexpr int32_t kRows = Config::ViewRows / 2 + 1, kCols = 4;
    const auto isInside = [player = _player->Loc()](Loc loc) {
        return std::abs(loc.Row - player.Row) <= kRows && std::abs(loc.Col - player.Col) <= kCols;
    };
    return target.IsQuad() ? std::ranges::any_of(target.Loc().Quad(), isInside) : isInside(target.Loc());
}
// In a room the player sees further.
bool MainSystem::CanSkipEnemyMoveAnimation(Loc from, Loc to, Loc playerLoc) const {
    const int32_t sight = _floor->InRoom(playerLoc) || _player->IsStatus(StatusType::RevealEnemy) ? 5 : 1;
    return from.ChebyshevDistance(playerLoc) > sight && to.ChebyshevDistance(playerLoc) > sight;
}
// A struck player turns towards the attacker, unless it is blind or already faces an enemy.
void MainSystem::TurnAroundTargetIfNeeded(CharacterBase& target, const CharacterBase& actor) {
    if (&target == &actor || !target.IsPlayer() || target.IsBlindness()) return;
    if (!FindEnemy(target.Front())) target.TurnAround(actor);
}

// ── what lies on the floor: seen once, remembered until it is forgotten

void MainSystem::UpdateFieldItemVisible() {
    const bool isBlind = _player->IsBlindness();
    for (const auto& item : FieldItems) item->Visible = item->IsDiscovered && !isBlind;
    _mapView->MiniMap.UpdateItemIcon(*this);
}
void MainSystem::UpdateFieldTrapVisible() {
    const bool isBlind = _player->IsBlindness(), seesAll = _player->IsStatus(StatusType::Eyewash);
    for (const auto& trap : FieldTraps) trap->SetVisible(!isBlind && (seesAll || trap->IsDiscovered));
    _mapView->MiniMap.UpdateTrapIcon(*this);
}
namespace {
void DiscoverItemsAround(const MainSystem& sys) {
    const auto* room = sys.Floor().FindRoom(sys.Player().Loc());
    for (const auto& item : sys.FieldItems)
        if (room ? room->IsInside(item->Loc) : sys.Player().Loc().IsNeighbor(item->Loc))
            item->OnDiscovered(sys.Player().IsBlindness());
}
void VisitAround(MainSystem& sys) {
    if (const auto* room = sys.Floor().FindRoom(sys.Player().Loc()))
        sys.Floor().MappingModel->VisitRoom(*room, sys.Player().IsBlindness());
    else
        sys.Floor().MappingModel->VisitPassage(sys.Player().Loc(), sys.Player().IsBlindness());
}
}  // namespace

void MainSystem::ForgetMinimap() {
    _floor->MappingModel->Clear();
    VisitAround(*this);
    for (const auto& trap : FieldTraps) trap->ResetDiscovered();
    for (const auto& item : FieldItems) item->ResetDiscovered();
    if (!_player->IsBlindness()) DiscoverItemsAround(*this);
    UpdateFieldItemVisible();
    UpdateFieldTrapVisible();
}
void MainSystem::RevealFloorEnemyAll() {
    _player->ForceApplyStatus(StatusType::RevealEnemy, Status::MaximumEffectiveTurns);
    UpdateEnemyVisible();
}
void MainSystem::RevealFloorItemAll() {
    for (const auto& item : FieldItems) item->OnDiscovered(_player->IsBlindness());
    UpdateFieldItemVisible();
}

// ── the map and the light

void MainSystem::UpdateMinimap() {
    _mapView->MiniMap.UpdateIconAll(*this);
}
void MainSystem::UpdateSpotlight(Loc loc) {
    _mapView->UpdateSpotlight(loc, _player->IsBlindness());
}
void MainSystem::UpdatePassageSpotlightPosition(Vec3 position) {
    _mapView->UpdatePassageSpotlightPosition(position);
}

void MainSystem::LookAround() {
    DashAndStep->UpdateAdjacentEnemies();
    UpdatePassageSpotlightPosition(_player->Position());
    UpdateSpotlight(_player->Loc());
    UpdateMinimap();
    _player->SyncCameraPosition();
    Camera->Lean(*_player, 1);  // the floor is still covered
    UpdateFieldItemVisible();
    UpdateFieldTrapVisible();
}

// ── the player's statuses change what it sees, and how time passes

namespace {
void OnBlindnessChanged(MainSystem& sys) {
    sys.UpdateEnemyVisible();
    sys.UpdateFieldItemVisible();
    sys.UpdateFieldTrapVisible();
    sys.UpdateSpotlight(sys.Player().Loc());
}
void OnEyewashChanged(MainSystem& sys) {
    for (auto* enemy : sys.GetEnemies())
        if (enemy->IsGhostFamily()) enemy->View().SetAlpha(sys.Player().IsVisibleGhost() ? 1 : 0);
    sys.UpdateFieldTrapVisible();
}
}  // namespace

void MainSystem::OnPlayerStatusAdded(StatusType type) {
    if (type == StatusType::Blindness) {
        OnBlindnessChanged(*this);
    } else if (type == StatusType::Eyewash) {
        OnEyewashChanged(*this);
    } else if (type == StatusType::DoubleSpeed) {
        for (auto* enemy : _enemies) enemy->ConsumeActCount(1);
        _player->DoubleSpeedStep = 0;
    } else if (type == StatusType::Stealth) {
        _player->View().SetAlpha(0.5f);
    }
}
void MainSystem::OnPlayerStatusRemoved(StatusType type) {
    if (type == StatusType::Blindness) {
        OnBlindnessChanged(*this);
        DiscoverItemsAround(*this);
        VisitAround(*this);
    } else if (type == StatusType::Eyewash) {
        OnEyewashChanged(*this);
    } else if (type == StatusType::DoubleSpeed) {
        _player->DoubleSpeedStep.reset();
    } else if (type == StatusType::Stealth) {
        _player->View().SetAlpha(1);
    }
}
Routine MainSystem::PostPlayerStatusAdded(StatusType type) {
    return type == StatusType::None ? Routine() : PlayHelpIf(HelpIdGetter::ToHelpId(type));
}

}  // namespace pelmora
