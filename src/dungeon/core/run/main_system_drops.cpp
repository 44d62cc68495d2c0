// Item and crystal drops, and captures.
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

// ── things

ItemRef MainSystem::ChooseDropItemOrNull(const EnemyMaster& enemy) {
    std::optional<int32_t> itemId;
    if (enemy.DropItemTableType == EnemyDropItemTableType::EnemyDropItemMaster) {
        const auto* row = Utils::ChooseRow(_masterGetter->CollectEnemyDropItemMasters(enemy.Id), Random());
        if (row) itemId = row->ItemId;
    } else if (enemy.ItemDropFloorCount > 0) {
        const auto* dungeon = enemy.DropItemTableDungeonMasterId ? enemy.DropItemTableDungeonMaster()
                                                                 : DungeonSettingMaster().EnemyDropItemDungeonMaster();
        const auto* floor = dungeon ? dungeon->FloorMaster() : nullptr;
        if (!floor) return nullptr;
        auto rows = _masterGetter->CollectFloorItemMasters(floor->Id + enemy.ItemDropFloorCount - 1,
                                                           _dungeon->IsExcludeDungeonEscapeItemInEnemyDrop());
        std::erase_if(rows, [](const auto* row) { return row->ItemMaster()->Type == ItemCategoryType::Feed; });
        if (const auto* row = Utils::ChooseRow(rows, Random())) itemId = row->ItemId;
    }
    const auto* master = itemId ? _masterGetter->FindItemMaster(*itemId) : nullptr;
    return master ? ItemFactory.Create(*master, _dungeon->Master, _dungeon->FloorNumber, Random()) : nullptr;
}

bool MainSystem::DropItemFromProbability(const EnemyMaster& enemy, Loc loc, int32_t bonus, bool isPromised) {
    if (!isPromised && !IsFire(enemy.ItemDropProbability + bonus)) return false;
    const auto item = ChooseDropItemOrNull(enemy);
    if (!item) return false;
    if (_player->ItemIdentificationManager.IsIdentified(item->MasterId())) item->IdentifyIndirectly();
    return DropItemToFloor(item, loc);
}

// The crystal keeps its enemy's id, for the gallery.
bool MainSystem::DropCrystalFromProbability(const EnemyMaster& enemy, Loc loc, bool isPromised) {
    if (!enemy.DropCrystal || !(isPromised || IsFire(enemy.DropCrystal->Probability)) ||
        !DropItemToFloor(enemy.DropCrystal->ItemMasterId, enemy.ImageId, loc))
        return false;
    if (!_dungeon->IsBossRush()) AchievementRecorder.IncreaseCrystalCroppedCount(enemy.Id);
    return true;
}
bool MainSystem::StepEnemyCrystalDropCountdown() {
    const auto& counts = DungeonSettingMaster().EnemyCrystalDropCountdownCounts;
    EnemyCrystalDropCountdownCounter++;
    return !_dungeon->IsPuzzle() && std::ranges::count(counts, EnemyCrystalDropCountdownCounter) > 0;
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
    if (auto stolen = std::exchange(enemy.StolenItem, nullptr)) DropItemToFloor(std::move(stolen), enemy.Loc());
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
