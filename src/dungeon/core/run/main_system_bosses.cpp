// The deaths of bosses, and transformations.
#include "drama/help_ids.h"
#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/mapgen/fixed_floor_reader.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/character_sprite.h"
#include "dungeon/view/movements.h"
#include "dungeon/view/white_mask.h"
#include "masterdata/status_type.h"
#include "storage/musics.h"
#include "storage/sound_effects.h"

namespace pelmora {

void MainSystem::OnBossDied(const EnemyMaster& boss) {
    if (boss.SecondFormEnemyMasterId && _masterGetter->FindEnemyMaster(*boss.SecondFormEnemyMasterId)) {
        _gameState = GameState::DevilDied_WaitForRunningAct;
        return;
    }
    _turnEndedEventQueue.push_back(TurnEndedEvent::SaveBossDeathReplayData);
    _gameState = GameState::BossDied_WaitForRunningAct;
}

namespace {
// A dead boss stays among the enemies until its death event has been played.
Enemy& FindFallenBoss(const MainSystem& sys) {
    return **std::ranges::find_if(sys.GetEnemies(),
                                  [](const Enemy* enemy) { return enemy->IsBoss() && enemy->Hp() < 1; });
}

// All other enemies die with the boss.
Routine FollowersDie(MainSystem& sys) {
    auto followers = sys.GetEnemies();
    std::erase_if(followers, &Enemy::IsBoss);
    if (!followers.empty()) {
        sys.Play(SoundEffects::EnemyDie);
        std::vector<Routine> flinches, deaths;
        for (auto* enemy : followers) {
            enemy->RemoveStatusAll(int32_t(StatusType::EnemyCaptureSuccessRateUp) |
                                   int32_t(StatusType::EnemyCaptureSuccessPromise));
            flinches.push_back(enemy->PlayOneShotDamage());
            deaths.push_back(CAction::DeadEnemy(*enemy));
        }
        co_await Parallel(std::move(flinches));
        co_await Parallel(std::move(deaths));
        for (auto* enemy : followers) sys.RemoveEnemy(*enemy, DeathCauseType::OwnerDied);
        co_await sys.OnCaptureEnemyIfExists(true);
    }
    UpdateMinimap(sys);
}

// On the last floor the exit appears instead, with an animation.
Routine AppearStairs(MainSystem& sys) {
    if (sys.Dungeon().IsBottomFloor()) {
        const Vec3 place(Vec2(sys.Floor().StairsLoc().ToPosition()), sys.Player().Position().z + 0.1f);
        KinetraObject crystal(BundlePath::GetCrystalAppear, *sys.Global.KinetraView, place);
        crystal.Play("play");
        sys.Play(SoundEffects::CrystalStairsAppearance);
        co_await crystal.WaitAnimation(30);
        sys.Floor().HideStairsCrystal();
        co_await crystal.WaitAnimation();
    } else {
        sys.Play(SoundEffects::CrystalStairsAppearance);
    }
    sys.Floor().ShowStairs();
    UpdateMinimap(sys);
}
}  // namespace

Routine MainSystem::RunEventBossDied() {
    UpdateMinimap(*this);
    auto& boss = FindFallenBoss(*this);
    auto& figure = boss.View();
    const Vec2 home = DungeonEvent::GetCameraPlace(*this);
    co_await DungeonEvent::FocusCamera(boss, 0.8f);
    Play(SoundEffects::EnemyBossDeath);
    for (int flashes = 0; flashes < 2; flashes++) {
        co_await figure.FadeWhite(0.16f, 0, 1);
        co_await figure.FadeWhite(0.21f, 0.9f, 0);
    }
    co_await Seconds(0.33f);
    co_await figure.FadeWhite(0.33f, 0, 0.8f);
    {
        WhiteMask light(boss.Position(), *this);
        co_await Parallel(figure.FadeWhite(0.2f, 0.8f, 1), light.Fade(0, 1, 0.7f));
        co_await Seconds(0.25f);
        RemoveEnemy(boss, DeathCauseType::System);
        UpdateMinimap(*this);
        co_await light.Fade(1, 0, 0.8f);
    }
    co_await Seconds(0.25f);
    co_await FollowersDie(*this);
    co_await DungeonEvent::FocusCamera(home, 0.8f, *this);
    co_await AppearStairs(*this);

    if (!_dungeon->Master.SuppressBossDrama.value_or(false)) {
        co_await PlayBossDrama(boss.Master().BossDeathDramaId, *this);
        if (boss.IsDevil()) _turnStartEvent = TurnStartEvent::ZazezEventInDevilFloor;
        if (boss.IsDevilDragon()) _turnStartEvent = TurnStartEvent::ZazezEventInDevilDragonFloor;
    }
    _player->ClearStatus();
    ChangeGameState(GameState::TurnEnding);
}

Routine MainSystem::TurnStartEventIterator() {
    const bool isDevil = _turnStartEvent == TurnStartEvent::ZazezEventInDevilFloor;
    co_await DungeonEvent::StartZazezEvent(isDevil, *this);
    SaveSnapshot(*this);
    _turnStartEvent = TurnStartEvent::None;
    ChangeGameState(GameState::WaitInput);
}
void MainSystem::RestoreTurnStartEvent() {
    const auto* floor = _masterGetter->GetFloorSettingMasterOrDefault(_dungeon->FloorId()).FixedFloorMaster();
    if (!floor || _dungeon->Master.SuppressBossDrama.value_or(false) || std::ranges::any_of(_enemies, &Enemy::IsBoss))
        return;
    using namespace HelpIdGetter;
    for (const auto& [id, loc] : FixedFloorReader(*floor).Enemies.value_or(FixedFloorReader::Things())) {
        const auto* boss = _masterGetter->FindEnemyMaster(id);
        if (boss && boss->SecondFormEnemyMasterId)
            boss = _masterGetter->FindEnemyMaster(*boss->SecondFormEnemyMasterId);
        const auto trait = boss ? FindEnemyPicture(boss->ImageId).Trait : EnemyTrait::None;
        if (trait == EnemyTrait::Devil && NeedsPlayHelp(ZazezEventInDevilFloor, *this))
            _turnStartEvent = TurnStartEvent::ZazezEventInDevilFloor;
        if (trait == EnemyTrait::DevilDragon && NeedsPlayHelp(ZazezEventInDevilDragonFloorFirstTime, *this))
            _turnStartEvent = TurnStartEvent::ZazezEventInDevilDragonFloor;
    }
}

// ── the devil turns into a dragon

Routine MainSystem::RunEventDevilDied() {
    auto& devil = FindFallenBoss(*this);
    const Vec2 home = DungeonEvent::GetCameraPlace(*this);
    CancellationTokenSource morph;
    (void)_pictures->Start(devil.View().Morph(), morph.Token());
    devil.PlayWalkWithSpeed(devil.Dir, 0.4f);
    co_await DungeonEvent::FocusCamera(devil, 0.6f);
    co_await PlayBossDrama(devil.Master().BossDeathDramaId, *this);

    WhiteMask light(devil.Position(), *this);
    co_await Seconds(0.8f);
    morph.Cancel();
    Play(SoundEffects::EnemyDevilTransform);
    co_await devil.View().FadeWhite(0.7f, 0, 1);
    co_await light.Fade(0, 1, 0.7f);
    const auto& master = *_masterGetter->FindEnemyMaster(*devil.Master().SecondFormEnemyMasterId);
    devil.SetVisible(false);
    auto& dragon = AddEnemy(EnemyFactory::Create(*this, master, devil.Loc()));  // its HP bar comes with it
    dragon.PlayWalk(devil.Dir);
    co_await Seconds(0.75f);
    if (Audio) pelmora::Play(*this, GetPlayList(Musics::BgmSatanCastle2));
    co_await light.Fade(1, 0, 0.8f);
    co_await Seconds(0.55f);
    co_await PlayBossDrama(master.BossEncounterDramaId, *this);
    co_await Seconds(0.7f);
    co_await ActEnemyBuffDeactivation::Flash(dragon, dragon.Position(), *this);
    co_await DungeonEvent::FocusCamera(home, 0.5f, *this);
    RemoveEnemy(devil, DeathCauseType::Player);
    ChangeGameState(GameState::TurnEnding);
}

}  // namespace pelmora
