#include "dungeon/core/run/sight.h"

#include "drama/help_ids.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/view/map_view.h"
#include "masterdata/status_type.h"

namespace pelmora {

// ── enemies: who is in a room sees all of it, in a passage only those beside him

void UpdateEnemyVisible(const Room* room, Loc playerLoc, MainSystem& sys) {
    const bool isBlind = sys.Player().IsBlindness(), isRevealed = sys.Player().IsStatus(StatusType::RevealEnemy);
    for (auto* enemy : sys.GetEnemies()) {
        const Loc loc = enemy->NextLoc;
        const bool isNear = room ? room->IsInsideIncludingOutside(loc) : playerLoc.IsNeighbor(loc);
        enemy->SetVisible(!isBlind && (isRevealed || isNear));
    }
    sys.MapView().MiniMap.UpdateEnemyIcon(sys);
}
void UpdateEnemyVisible(MainSystem& sys) {
    UpdateEnemyVisible(sys.Floor().FindRoom(sys.Player().Loc()), sys.Player().Loc(), sys);
}
bool IsVisibleFromPlayer(Loc target, Loc playerLoc, const MainSystem& sys) {
    if (sys.Player().IsBlindness()) return false;
    if (sys.Player().IsStatus(StatusType::RevealEnemy)) return true;
    const auto* room = sys.Floor().FindRoom(playerLoc);
    return room ? room->IsInsideIncludingOutside(target) : playerLoc.IsNeighbor(target);
}
bool InScreen(const CharacterBase& target, const MainSystem& sys) {
    constexpr int32_t kRows = Config::ViewRows / 2 + 1, kCols = 4;
    const auto isInside = [player = sys.Player().Loc()](Loc loc) {
        return std::abs(loc.Row - player.Row) <= kRows && std::abs(loc.Col - player.Col) <= kCols;
    };
    return target.IsQuad() ? std::ranges::any_of(target.Loc().Quad(), isInside) : isInside(target.Loc());
}
bool Utils::InScreen(const CharacterBase& target, const MainSystem& sys) {
    return target.Loc().ChebyshevDistance(sys.Player().Loc()) <= 4;
}
// In a room the player sees further.
bool CanSkipEnemyMoveAnimation(Loc from, Loc to, Loc playerLoc, const MainSystem& sys) {
    const int32_t sight = sys.Floor().InRoom(playerLoc) || sys.Player().IsStatus(StatusType::RevealEnemy) ? 5 : 1;
    return from.ChebyshevDistance(playerLoc) > sight && to.ChebyshevDistance(playerLoc) > sight;
}
// A struck player turns towards the attacker, unless it is blind or already faces an enemy.
void TurnAroundTargetIfNeeded(CharacterBase& target, const CharacterBase& actor, MainSystem& sys) {
    if (&target == &actor || !target.IsPlayer() || target.IsBlindness()) return;
    if (!FindEnemy(target.Front(), sys)) target.TurnAround(actor);
}

// ── what lies on the floor: seen once, remembered until it is forgotten

void UpdateFieldItemVisible(MainSystem& sys) {
    const bool isBlind = sys.Player().IsBlindness();
    for (const auto& item : sys.FieldItems) item->Visible = item->IsDiscovered && !isBlind;
    sys.MapView().MiniMap.UpdateItemIcon(sys);
}
void UpdateFieldTrapVisible(MainSystem& sys) {
    const bool isBlind = sys.Player().IsBlindness(), seesAll = sys.Player().IsStatus(StatusType::Eyewash);
    for (const auto& trap : sys.FieldTraps) trap->SetVisible(!isBlind && (seesAll || trap->IsDiscovered));
    sys.MapView().MiniMap.UpdateTrapIcon(sys);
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

void ForgetMinimap(MainSystem& sys) {
    sys.Floor().MappingModel->Clear();
    VisitAround(sys);
    for (const auto& trap : sys.FieldTraps) trap->ResetDiscovered();
    for (const auto& item : sys.FieldItems) item->ResetDiscovered();
    if (!sys.Player().IsBlindness()) DiscoverItemsAround(sys);
    UpdateFieldItemVisible(sys);
    UpdateFieldTrapVisible(sys);
}
void RevealFloorEnemyAll(MainSystem& sys) {
    sys.Player().ForceApplyStatus(StatusType::RevealEnemy, Status::MaximumEffectiveTurns);
    UpdateEnemyVisible(sys);
}
void RevealFloorItemAll(MainSystem& sys) {
    for (const auto& item : sys.FieldItems) item->OnDiscovered(sys.Player().IsBlindness());
    UpdateFieldItemVisible(sys);
}

// ── the map and the light

void UpdateMinimap(MainSystem& sys) {
    sys.MapView().MiniMap.UpdateIconAll(sys);
}
void UpdateSpotlight(Loc loc, MainSystem& sys) {
    sys.MapView().UpdateSpotlight(loc, sys.Player().IsBlindness());
}
void UpdatePassageSpotlightPosition(Vec3 position, MainSystem& sys) {
    sys.MapView().UpdatePassageSpotlightPosition(position);
}

void LookAround(MainSystem& sys) {
    sys.DashAndStep->UpdateAdjacentEnemies();
    UpdatePassageSpotlightPosition(sys.Player().Position(), sys);
    UpdateSpotlight(sys.Player().Loc(), sys);
    UpdateMinimap(sys);
    sys.Player().SyncCameraPosition();
    UpdateFieldItemVisible(sys);
    UpdateFieldTrapVisible(sys);
}

// ── the player's statuses change what it sees, and how time passes

namespace {
void OnBlindnessChanged(MainSystem& sys) {
    UpdateEnemyVisible(sys);
    UpdateFieldItemVisible(sys);
    UpdateFieldTrapVisible(sys);
    UpdateSpotlight(sys.Player().Loc(), sys);
}
void OnEyewashChanged(MainSystem& sys) {
    for (auto* enemy : sys.GetEnemies())
        if (enemy->IsGhostFamily()) enemy->View().SetAlpha(sys.Player().IsVisibleGhost() ? 1 : 0);
    UpdateFieldTrapVisible(sys);
}
}  // namespace

void OnPlayerStatusAdded(StatusType type, MainSystem& sys) {
    if (type == StatusType::Blindness) {
        OnBlindnessChanged(sys);
    } else if (type == StatusType::Eyewash) {
        OnEyewashChanged(sys);
    } else if (type == StatusType::DoubleSpeed) {
        for (auto* enemy : sys.GetEnemies()) enemy->ConsumeActCount(1);
        sys.Player().DoubleSpeedStep = 0;
    } else if (type == StatusType::Stealth) {
        sys.Player().View().SetAlpha(0.5f);
    }
}
void OnPlayerStatusRemoved(StatusType type, MainSystem& sys) {
    if (type == StatusType::Blindness) {
        OnBlindnessChanged(sys);
        DiscoverItemsAround(sys);
        VisitAround(sys);
    } else if (type == StatusType::Eyewash) {
        OnEyewashChanged(sys);
    } else if (type == StatusType::DoubleSpeed) {
        sys.Player().DoubleSpeedStep.reset();
    } else if (type == StatusType::Stealth) {
        sys.Player().View().SetAlpha(1);
    }
}
Routine PostPlayerStatusAdded(StatusType type, MainSystem& sys) {
    return type == StatusType::None ? Routine() : PlayHelpIf(HelpIdGetter::ToHelpId(type), sys);
}

}  // namespace pelmora
