#include "dungeon/core/dungeon_achievement_recorder.h"

#include <algorithm>
#include <set>

#include "gamemodels/gallery_model.h"

namespace pelmora {

namespace {
constexpr int32_t kMaxKilled = 0xFFFF, kMaxCrystals = 0x7F;  // as many as the stored word can hold
}  // namespace

// ── stored: the enemy in 8 bits, its dead in 16, its crystals in 7, and whether one was tamed

DungeonAchievementRecorder::DungeonAchievementRecorder(const MasterRepository& masters,
                                                       const std::vector<int32_t>& enemies,
                                                       const std::vector<int32_t>& items)
    : _masters(&masters) {
    for (const int32_t word : enemies) {
        auto* enemy = EnemyOf(word & 0xFF);
        if (!enemy) continue;
        enemy->KilledCount = word >> 8 & kMaxKilled;
        enemy->CrystalDroppedCount = word >> 24 & kMaxCrystals;
        enemy->IsTamed = word < 0;
    }
    for (const int32_t id : items) AcquiredItem(id);
}
std::vector<int32_t> DungeonAchievementRecorder::ToEnemyAchievementInterruptionData() const {
    std::vector<int32_t> words;
    for (const auto& enemy : _enemies)
        words.push_back(int32_t(uint32_t(enemy.EnemyMasterId & 0xFF) | uint32_t(enemy.KilledCount) << 8 |
                                uint32_t(enemy.CrystalDroppedCount) << 24 | uint32_t(enemy.IsTamed) << 31));
    return words;
}
std::vector<int32_t> DungeonAchievementRecorder::ToItemAchievementInterruptionData() const {
    std::vector<int32_t> ids;
    for (const auto& item : _items) ids.push_back(item.ItemMasterId);
    return ids;
}

// ── recording

GalleryAchievementEnemy* DungeonAchievementRecorder::EnemyOf(int32_t enemyId) {
    const auto found = std::ranges::find(_enemies, enemyId, &GalleryAchievementEnemy::EnemyMasterId);
    if (found != _enemies.end()) return &*found;
    const auto* entry = _masters ? FindGalleryMasterEnemy(*_masters, enemyId) : nullptr;
    if (!entry) return nullptr;
    auto& enemy = _enemies.emplace_back();
    enemy.GalleryMasterId = entry->Id;
    enemy.EnemyMasterId = enemyId;
    return &enemy;
}
void DungeonAchievementRecorder::IncreaseKilledCount(int32_t enemyId) {
    if (auto* enemy = EnemyOf(enemyId)) enemy->KilledCount = std::min(enemy->KilledCount + 1, kMaxKilled);
}
void DungeonAchievementRecorder::IncreaseCrystalCroppedCount(int32_t enemyId) {
    if (auto* enemy = EnemyOf(enemyId))
        enemy->CrystalDroppedCount = std::min(enemy->CrystalDroppedCount + 1, kMaxCrystals);
}
void DungeonAchievementRecorder::SetTamed(int32_t enemyId) {
    if (auto* enemy = EnemyOf(enemyId)) enemy->IsTamed = true;
}
bool DungeonAchievementRecorder::IsTamed(int32_t enemyId) const {
    const auto* entry = _masters ? FindGalleryMasterEnemy(*_masters, enemyId) : nullptr;
    return entry && GetEnemyAchievement(*entry).IsTamed;
}
int32_t DungeonAchievementRecorder::GetTamedCount(const GalleryModel& home) const {
    std::set<int32_t> rows;
    for (const auto& enemy : home.GetAllTamedEnemies()) rows.insert(enemy->GalleryMasterId);
    for (const auto& enemy : _enemies)
        if (enemy.IsTamed) rows.insert(enemy.GalleryMasterId);
    return int32_t(rows.size());
}
void DungeonAchievementRecorder::AcquiredItem(int32_t itemId) {
    if (std::ranges::count(_items, itemId, &GalleryAchievementItem::ItemMasterId)) return;
    const auto* entry = _masters ? GetGalleryMaster(*_masters, itemId) : nullptr;
    if (!entry) return;
    auto& item = _items.emplace_back();
    item.GalleryMasterId = entry->Id;
    item.ItemMasterId = itemId;
    item.IsAcquired = true;
}

// ── by entry

GalleryAchievementEnemy DungeonAchievementRecorder::GetEnemyAchievement(const GalleryMasterEnemy& entry) const {
    GalleryAchievementEnemy sum;
    sum.GalleryMasterId = entry.Id;
    sum.EnemyMasterId = entry.EnemyMasterId();
    for (const auto& enemy : _enemies)
        if (enemy.GalleryMasterId == entry.Id) sum += enemy;
    return sum;
}
GalleryAchievementItem DungeonAchievementRecorder::GetItemAchievement(const GalleryMaster& entry) const {
    GalleryAchievementItem item;
    item.GalleryMasterId = entry.Id;
    const auto* equipment = dynamic_cast<const GalleryMasterEquipment*>(&entry);
    item.ItemMasterId =
        equipment ? equipment->ItemMasterId() : static_cast<const GalleryMasterItem&>(entry).ItemMasterId();
    item.IsAcquired = std::ranges::count(_items, entry.Id, &GalleryAchievementItem::GalleryMasterId) > 0;
    return item;
}
std::vector<std::shared_ptr<GalleryAchievement>> DungeonAchievementRecorder::GetGalleryAchievements() const {
    std::vector<std::shared_ptr<GalleryAchievement>> all;
    const auto find = [&](int32_t entryId) {
        const auto found = std::ranges::find(all, entryId, [](const auto& one) { return one->GalleryMasterId; });
        return found == all.end() ? nullptr : found->get();
    };
    for (const auto& enemy : _enemies) {
        if (auto* sum = find(enemy.GalleryMasterId))
            static_cast<GalleryAchievementEnemy&>(*sum) += enemy;
        else
            all.push_back(std::make_shared<GalleryAchievementEnemy>(enemy));
    }
    for (const auto& item : _items)
        if (!find(item.GalleryMasterId)) all.push_back(std::make_shared<GalleryAchievementItem>(item));
    return all;
}

}  // namespace pelmora
