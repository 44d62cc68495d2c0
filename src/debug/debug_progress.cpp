#include "debug/debug_progress.h"

#include "gamemodels/backup_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/option_model.h"
#include "masterdata/enemy.h"
#include "masterdata/item.h"
#include "savedata/sync_repository.h"
#include "savedata/sync_result_storage.h"

namespace pelmora {

void DebugProgress::DebugDeleteAllStorage() const {
    Parent.DeleteSyncResult();
    Parent.OptionModel->StopSaving();
    Parent.UncachedStorage->Delete();
    // The data folder may have been named by somebody who keeps other things in it.
    auto& folder = *Parent.CachedStorage;
    folder.Delete(SyncResultStorage::kFolder);
    folder.Delete(BackupModel::kCloudFolder);
    folder.Delete("Development/DebugInfo");  // the debug overlay's switches
    for (const char* suffix : {"", ".tmp", ".damaged"})
        folder.Delete(InterruptionManager::kFileName + std::string(suffix));
}

void DebugProgress::DebugOpeningRedisplay() const {
    const auto id = Parent.DungeonModel->FindTutorialDungeonMasterId();
    if (!id) return;
    Change({SyncDifferenceItem::Update(&SyncRepository::IsOpeningRead, false),
            SyncDifferenceItem::Remove(&SyncRepository::DungeonRecords, Parent.DungeonModel->GetRecord(*id))});
}
void DebugProgress::DebugUnlockAllDungeon() const {
    std::vector<SyncDifferenceItem> changes;
    for (const auto& dungeon : Masters().Dungeons()) {
        auto record = Parent.DungeonModel->GetRecord(dungeon.Id);
        record.AchievedCount++;
        record.TotalPlayCount++;
        record.Sealed = SealType::None;
        record.CompletedFloorNumber = dungeon.FloorCount;
        changes.push_back(SyncDifferenceItem::Update(&SyncRepository::DungeonRecords, record));
    }
    Change(changes);
}
void DebugProgress::DebugUnopenedDungeonRewards() const {
    Change({SyncDifferenceItem::Reset(&SyncRepository::OpenedDungeonRewardGiftIds, {})});
}
void DebugProgress::DebugResetAchievedTimeAttack() const {
    Change({SyncDifferenceItem::Update(&SyncRepository::IsAchievedTimeAttack, false)});
}
void DebugProgress::DebugUnopenedAllGifts() const {
    Change({SyncDifferenceItem::Reset(&SyncRepository::OpenedOneTimeGiftIds, {}),
            SyncDifferenceItem::Update(&SyncRepository::OpenedDailyGiftDateTime, {})});
}
void DebugProgress::DebugResetIsAcquiredTrophy() const {
    Change({SyncDifferenceItem::Update(&SyncRepository::IsAcquiredTrophy, false)});
}

void DebugProgress::DebugUnlockAllEnemyAchievements(bool isUnlockCrystal, bool isTamed) const {
    std::vector<Item> items;
    for (const auto& item : Masters().Items()) items.push_back({.ItemMasterId = item.Id});
    auto changes = Parent.GalleryModel->LearnItems(items);
    for (const auto& gallery : Masters().Galleries()) {
        const auto* entry = dynamic_cast<const GalleryMasterEnemy*>(gallery.get());
        if (!entry) continue;
        const auto& master = *entry->EnemyMasters().front();
        auto enemy = Parent.GalleryModel->Copy(entry->Id);
        if (!enemy) {
            enemy = std::make_shared<GalleryAchievementEnemy>();
            enemy->GalleryMasterId = entry->Id;
            enemy->EnemyMasterId = master.Id;
            enemy->KilledCount = 1;
        }
        enemy->IsTamed |= isTamed && master.CanCapture();
        enemy->CrystalDroppedCount += isUnlockCrystal && master.IsDropCrystal();
        changes.push_back(SyncDifferenceItem::Update(&SyncRepository::GalleryAchievements, enemy));
    }
    Change(changes);
}
void DebugProgress::DebugLockAllEnemyAchievements() const {
    Change({SyncDifferenceItem::Reset(&SyncRepository::GalleryAchievements, {})});
}
void DebugProgress::DebugReleaseAllEnemies() const {
    std::vector<SyncDifferenceItem> changes;
    for (const auto& stored : Repository().GalleryAchievements.Items())
        if (const auto enemy = Parent.GalleryModel->Copy(stored->GalleryMasterId)) {
            enemy->IsTamed = false;
            changes.push_back(SyncDifferenceItem::Update(&SyncRepository::GalleryAchievements, enemy));
        }
    Change(changes);
}

}  // namespace pelmora
