#include "dungeon/core/run/dungeon_event.h"

#include <deque>

#include "drama/drama_manager.h"
#include "drama/help_ids.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/movements.h"
#include "masterdata/npc_picture.h"
#include "storage/sound_effects.h"

namespace pelmora {

// ── the camera

Vec2 DungeonEvent::GetCameraPlace(const MainSystem& sys) {
    return sys.Global.Camera->LocalPosition();
}
Routine DungeonEvent::MoveCamera(Vec2 place, float time, MainSystem& sys) {
    return CAction::Lerp(time, sys.Global.Camera->LocalPosition(), place,
                         [camera = sys.Global.Camera](Vec3 position) { camera->SetLocalPosition(position); });
}
Routine DungeonEvent::FocusCamera(Vec2 place, float time, MainSystem& sys) {
    return CAction::Ease(EaseType::OutQuad, time, sys.Global.Camera->LocalPosition(), place,
                         [camera = sys.Global.Camera](Vec3 position) { camera->SetLocalPosition(position); });
}
namespace {
Vec2 PlaceFor(const CharacterBase& target) {
    return Vec2(target.ActualPosition()) + Vec2{0, target.Sys.Config.GetCameraOffsetY()};
}
}  // namespace
Routine DungeonEvent::MoveCamera(const CharacterBase& target, float time) {
    return MoveCamera(PlaceFor(target), time, target.Sys);
}
Routine DungeonEvent::FocusCamera(const CharacterBase& target, float time) {
    return FocusCamera(PlaceFor(target), time, target.Sys);
}

// ── bosses

namespace {
Routine TourFloor(MainSystem& sys) {
    constexpr float kSpeed = 500;  // units a second
    const int32_t south = std::max(14, sys.Floor().Rows() - 16), east = sys.Floor().Cols() - 7;
    co_await Seconds(0.7f);
    Loc last = sys.Player().Loc();
    float rest = 0.4f;
    for (const Loc stop : {Loc{14, 6}, Loc{14, east}, Loc{south, east}, Loc{south, 6}, Loc{14, 6}}) {
        const float distance = (Vec2(stop.ToPosition()) - Vec2(last.ToPosition())).Length();
        if (distance > 0) co_await DungeonEvent::MoveCamera(stop.ToPosition(), distance / kSpeed, sys);
        if (distance > 0) co_await Seconds(rest);
        last = stop;
        rest = 0.3f;
    }
}
}  // namespace

Routine DungeonEvent::EncounterBoss(Enemy& boss, MainSystem& sys) {
    const Vec2 home = GetCameraPlace(sys);
    co_await TourFloor(sys);

    Vec2 sum = sys.Player().ActualPosition();
    int bosses = 0;
    for (const auto* enemy : sys.GetEnemies())
        if (enemy->IsBoss()) sum = sum + Vec2(enemy->ActualPosition()), bosses++;
    co_await (bosses < 2 ? FocusCamera(boss, 1.1f) : FocusCamera(sum * (1 / float(bosses + 1)), 1.1f, sys));
    co_await PlayBossDrama(boss.Master().BossEncounterDramaId, sys);
    co_await Seconds(0.3f);
    co_await FocusCamera(home, 0.8f, sys);
    co_await Seconds(0.1f);
    sys.ShowUi();
}

// ── the witch

std::vector<Loc> DungeonEvent::CalcShortestPath(Loc src, Loc dst, const Floor& floor) {
    Grid<int> steps(floor.Rows(), floor.Cols());  // to the destination, which itself counts as one
    const auto canStep = [&](Loc from, Loc to) { return floor.InFloor(to) && floor.CanAdvance(from, to, false); };
    for (std::deque<std::pair<int, Loc>> queue{{1, dst}}; !queue.empty() && !steps(src.Row, src.Col);) {
        const auto [step, loc] = queue.front();
        queue.pop_front();
        if (steps(loc.Row, loc.Col)) continue;
        steps(loc.Row, loc.Col) = step;
        for (const Loc next : loc.Neighbors())
            if (canStep(loc, next) && !steps(next.Row, next.Col)) queue.push_back({step + 1, next});
    }

    std::vector<Loc> path{src};
    for (int left = steps(src.Row, src.Col) - 1; left > 0; left--) {
        const Loc loc = path.back();
        const auto around = loc.Forwards8(loc.Toward(dst));
        const auto next = std::ranges::find_if(
            around, [&](Loc cell) { return canStep(loc, cell) && steps(cell.Row, cell.Col) == left; });
        if (next == around.end()) break;  // the last cell is a wall
        path.push_back(*next);
    }
    return path;
}

Routine DungeonEvent::StartZazezEvent(bool isDevil, MainSystem& sys) {
    auto& player = sys.Player();
    sys.HideUi();
    for (const Loc loc : CalcShortestPath(player.Loc(), sys.Floor().StairsLoc() + Loc{3, 0}, sys.Floor()))
        if (loc != player.Loc()) co_await CAction::MoveCharacterWithSyncCamera(player, player.Loc(), loc);
    player.PlayWalk(Dir::N);
    const Vec2 home = GetCameraPlace(sys);
    co_await Seconds(0.5f);
    co_await FocusCamera(home + Vec2{0, Config::ActualMapChipSize}, 1, sys);

    CharacterSprite witch(CharacterType::Npc, NpcImageId::Witch, *sys.Global.KinetraView);
    KinetraObject& figure = witch;  // its motions are its own
    witch.ShowShadow(false);
    witch.UpdatePosition(player.Loc().Forward(Dir::N, 2).ToPosition());
    sys.Play(SoundEffects::EnemyGravityAttack);
    figure.Play("appear");
    co_await figure.WaitAnimation(40);
    witch.ShowShadow(true);
    co_await figure.WaitAnimation();
    figure.Play("walk", 0);
    co_await Seconds(1.2f);

    using namespace HelpIdGetter;
    const bool isFirstTime = NeedsPlayHelp(ZazezEventInDevilDragonFloorFirstTime, sys);
    co_await PlayHelpIf(isDevil       ? ZazezEventInDevilFloor
                        : isFirstTime ? ZazezEventInDevilDragonFloorFirstTime
                                      : ZazezEventInDevilDragonFloor,
                        sys);

    figure.Play("exit");
    co_await figure.WaitAnimation(150);
    if (figure.IsPlaying()) sys.Play(SoundEffects::EnemyGravityAttack);
    co_await figure.WaitAnimation(260);
    witch.ShowShadow(false);
    co_await figure.WaitAnimation();
    witch.Dispose();
    co_await FocusCamera(home, 1, sys);
    UpdateMinimap(sys);
    sys.ShowUi();
}

// ── the opening

namespace {
Routine DungeonOpeningEvent(MainSystem& sys) {
    auto& player = sys.Player();
    const auto leaving = sys.NavigationToken.Register([&player] { player.PlayWalk(Dir::N); });
    constexpr int32_t kBlueFairy = 1;
    const auto fairy = std::make_unique<Npc>(sys, kBlueFairy, "", Loc::Zero, sys.MasterGetter().Masters.Enemies()[0]);
    const auto moveBy = [&](Loc way) {
        return CAction::MoveCharacterWithSyncCamera(*fairy, fairy->Loc(), fairy->Loc() + way);
    };
    co_await Seconds(2);
    fairy->UpdateLoc(player.Loc() + Loc{-5, 0});
    co_await moveBy({4, 0});
    co_await Seconds(1);
    co_await PlayOpeningDrama(20, sys);
    co_await Seconds(1);
    sys.Play(SoundEffects::PlayerEating);
    player.Dir = Dir::S;
    co_await player.ActionEat();
    co_await Seconds(1);
    player.PlayWalk(Dir::N);
    co_await PlayOpeningDrama(21, sys);
    fairy->SetPosition(Vec3(Vec2(fairy->Position()), player.Position().z + 0.1f));
    co_await Seconds(0.3f);
    co_await moveBy({1, 0});
    co_await Seconds(1);
}
}  // namespace

bool DungeonEvent::NeedsPlayOpeningEvent(bool isContinueFromInterruptionData, const MainSystem& sys) {
    const auto& dungeon = sys.Dungeon();
    return dungeon.IsTutorial() && dungeon.FloorNumber == 1 && dungeon.DungeonTurnCount == 1 &&
           !(isContinueFromInterruptionData && sys.Model->IsOpeningRead());
}
void DungeonEvent::SetupOpeningEvent(MainSystem& sys) {
    sys.Player().Play(Motion::FreezeFalldownLast);
    sys.HideUi();
}
Routine DungeonEvent::PlayOpeningEvent(MainSystem& sys) {
    co_await DungeonOpeningEvent(sys);
    const auto* dramas = sys.Model->DramaManager;
    if (!sys.IsReplaying() && (!dramas || dramas->IsOn)) sys.Model->SetOpeningRead();
    sys.ShowUi();
    co_await Seconds(1.2f);
}
Routine DungeonEvent::ShowTipsUnderfoot(MainSystem& sys) {
    if (const auto tips = FindFieldTips(sys.Player().Loc(), sys)) co_await ShowTips(tips, sys);
}

}  // namespace pelmora
