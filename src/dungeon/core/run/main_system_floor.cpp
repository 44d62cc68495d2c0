#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/field_items_view.h"
#include "dungeon/view/map_view.h"
#include "dungeon/view/ui_view.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

void MainSystem::SetDungeon(std::unique_ptr<pelmora::Dungeon> dungeon) {
    _dungeon = std::move(dungeon);
    auto random = XorshiftRandom::FromSeed(uint32_t(_dungeon->FloorGenerationRandomSeed));
    _aliasMaker = std::make_unique<AliasMaker>(_masterGetter->Masters, random);
    ItemFactory.ItemIdCounter = _dungeon->InitialItemIdCounter;
    ItemFactory.IdentificationFlags = _dungeon->GetItemIdentificationFlags();
    ItemFactory.Aliases = _aliasMaker.get();
    AchievementRecorder = DungeonAchievementRecorder(_masterGetter->Masters);
}

namespace {
// Identifying one item identifies its whole kind; a weapon or a shield is known alone.
void OnItemIdentifiedDirectly(int32_t itemMasterId, MainSystem& sys) {
    for (const auto& thing : sys.FieldItems)
        if (thing->Item->MasterId() == itemMasterId) thing->Item->IdentifyIndirectly();
    sys.Player().IdentifyItemIndirectlyByMasterId(itemMasterId);
    for (const auto* enemy : sys.GetEnemies())
        if (enemy->StolenItem && enemy->StolenItem->MasterId() == itemMasterId) enemy->StolenItem->IdentifyIndirectly();
}
}  // namespace

void MainSystem::SetPlayer(std::unique_ptr<pelmora::Player> player) {
    _player = std::move(player);
    Msg().HeroName = _player->Name();
    _uiView = std::make_unique<UIView>(Screen.Get());
    _uiView->Init(*this);
    Subscriptions += _player->ItemIdentificationManager.ObserveIdentify.Subscribe(
        [this](int32_t itemMasterId) { OnItemIdentifiedDirectly(itemMasterId, *this); });
    Subscriptions += _player->ObserveItemSorted.Subscribe([this] { ReplayManager.OnItemSorted(); });
}

void MainSystem::SetFloor(std::unique_ptr<pelmora::Floor> floor) {
    _mapView.reset();
    _layers->RemoveAllLayer();
    _floor = std::move(floor);
    auto& stage = *Global.KinetraView->Parent();
    auto* minimapFrame = _uiView ? _uiView->MinimapFrame() : nullptr;
    _layers->CreateAllLayer(stage, minimapFrame ? *minimapFrame : stage);
    _mapView = std::make_unique<pelmora::MapView>(*_floor, *_layers);
    for (const bool isInFront : {false, true})
        _layers->GetLayer(Layer::Item).AddComponent<FieldItemsView>(FieldItems, isInFront);
}

void MainSystem::CleanupFloor() {
    _actUpdater->Clear();
    _pictures = std::make_unique<RoutineRunner>();
    _jobQueue.clear();
    _enemies.clear();
    _removedOnTurn.clear();
    _capturedEnemiesOnTurn.clear();
    EnemyCrystalDropCountdownCounter = 0;
    DashAndStep->ForgetAdjacentEnemies();
    for (const auto& enemy : _everybody) enemy->Dispose();
    _everybody.clear();
    _mapView.reset();
    _layers->RemoveAllLayer();
    FieldItems.clear();
    FieldTraps.clear();
    FieldTips.clear();
    Config.WalkingDuration = Config.GetWalkingDuration(WalkingMode::Walking);
}

Enemy& MainSystem::AddEnemy(std::unique_ptr<Enemy> enemy) {
    _enemies.push_back(enemy.get());
    if (enemy->IsBoss()) PlayAside(EffectAnim::BossHpProgress(*enemy));
    return *_everybody.emplace_back(std::move(enemy));
}

// ── friends

bool MainSystem::IsTamedEnemy(const Enemy& enemy) const {
    return Model->IsTamedEnemy(enemy.Id()) || AchievementRecorder.IsTamed(enemy.Id());
}
namespace {
bool IsCapturable(DeathCauseType cause, const CharacterBase& target) {
    if (cause == DeathCauseType::System) return false;
    return target.IsStatusAny(StatusType::EnemyCaptureSuccessRateUp, StatusType::EnemyCaptureSuccessPromise) ||
           cause == DeathCauseType::Player || cause == DeathCauseType::Poison;
}
bool DrawCaptureEnemy(const Enemy& enemy, DeathCauseType cause, const MainSystem& sys) {
    if (enemy.IsBoss() || !sys.Dungeon().Master.CanCaptureEnemy.value_or(false) || !IsCapturable(cause, enemy))
        return false;
    if (enemy.IsStatus(StatusType::EnemyCaptureSuccessPromise)) return true;
    const int32_t percent = enemy.Statuses().GetValue(StatusType::EnemyCaptureSuccessRateUp, 1, 100);
    return sys.IsFirePermyriad(int32_t(double(enemy.Master().CaptureSuccessRate) * percent / 100));
}
}  // namespace

void MainSystem::RemoveEnemy(Enemy& enemy, DeathCauseType cause) {
    if (std::erase(_enemies, &enemy)) _removedOnTurn.push_back(&enemy);
    enemy.SetVisible(false);
    if (auto stolen = std::exchange(enemy.StolenItem, nullptr)) DropItemToFloor(std::move(stolen), enemy.Loc(), *this);
    // A stairs keeper has covered the stairs. Those that a boss hides stay hidden.
    if (enemy.IsStairsKeeper() && _floor->IsStairsVisible()) _floor->ShowStairs();
    if (DrawCaptureEnemy(enemy, cause, *this)) _capturedEnemiesOnTurn.push_back(&enemy);
}

// A captured enemy gets up again and leaves for the ranch.
Routine MainSystem::OnCaptureEnemyIfExists(bool isOwnerDied) {
    for (auto* enemy : std::exchange(_capturedEnemiesOnTurn, {})) {
        if (_player->Hp() < 1 || IsReplaying()) co_return;
        const bool isWanted =
            enemy->IsStatusAny(StatusType::EnemyCaptureSuccessRateUp, StatusType::EnemyCaptureSuccessPromise);
        const bool isNew = !IsTamedEnemy(*enemy);
        if (!isNew && !isWanted) continue;
        if (isOwnerDied) AchievementRecorder.IncreaseKilledCount(enemy->Id());
        enemy->RemoveStatusAll();
        co_await Seconds(0.8f);
        enemy->SetVisible(true);
        enemy->View().SetAlpha(1);
        enemy->PlayWalk(enemy->Toward(*_player));
        Play(SoundEffects::EnemyTame);
        co_await Parallel(EffectSprite::Play(Effect::Capture, *enemy), EffectAnim::JumpInCaptureEvent(*enemy));
        co_await Seconds(0.2f);
        if (isNew) AchievementRecorder.SetTamed(enemy->Id());
        co_await Tell(isNew ? RunTexts::EnemyCaptureOnAcceptance : RunTexts::EnemyCaptureOnReject, enemy->Name());
        co_await Seconds(0.5f);
        Play(SoundEffects::PlayerDungeonExit);
        co_await enemy->View().EffectExit();
        enemy->SetVisible(false);
    }
}

}  // namespace pelmora
