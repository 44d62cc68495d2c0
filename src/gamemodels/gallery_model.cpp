#include "gamemodels/gallery_model.h"

#include <algorithm>

#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/enemy.h"
#include "masterdata/game_setting.h"
#include "masterdata/gift.h"
#include "masterdata/item.h"

namespace pelmora {

namespace {

template <class Entry>
const Entry* FindEntry(const MasterRepository& masters, std::vector<int32_t> Entry::* ids, int32_t id) {
    for (const auto& gallery : masters.Galleries())
        if (const auto* entry = dynamic_cast<const Entry*>(gallery.get()); entry && std::ranges::count(entry->*ids, id))
            return entry;
    return nullptr;
}

// Null when it is no longer in the tables.
const GalleryMasterEnemy* EntryOf(const MasterRepository& masters, const GalleryAchievementEnemy& enemy) {
    return dynamic_cast<const GalleryMasterEnemy*>(masters.GetGallery(enemy.GalleryMasterId));
}

SyncDifferenceItem FavoritesChange(const std::vector<int32_t>& galleryMasterIds) {
    std::vector<FavoriteMonster> favorites;
    for (const int32_t id : galleryMasterIds) favorites.push_back({id});
    return SyncDifferenceItem::Reset(&SyncRepository::FavoriteMonsters, std::move(favorites));
}

}  // namespace

const GalleryMasterEnemy* FindGalleryMasterEnemy(const MasterRepository& masters, int32_t enemyMasterId) {
    return FindEntry(masters, &GalleryMasterEnemy::EnemyMasterIds, enemyMasterId);
}
const GalleryMaster* GetGalleryMaster(const MasterRepository& masters, int32_t itemMasterId) {
    if (const auto* item = FindEntry(masters, &GalleryMasterItem::ItemMasterIds, itemMasterId)) return item;
    return FindEntry(masters, &GalleryMasterEquipment::ItemMasterIds, itemMasterId);
}

const DictionaryInventory<std::shared_ptr<GalleryAchievement>>& GalleryModel::GalleryAchievements() const {
    return Repository().GalleryAchievements;
}
GalleryModel::EnemyAchievements GalleryModel::Enemies() const {
    EnemyAchievements enemies;
    for (const auto& achievement : GalleryAchievements().Items())
        if (auto enemy = std::dynamic_pointer_cast<const GalleryAchievementEnemy>(achievement);
            enemy && EntryOf(Masters(), *enemy) && Masters().GetEnemy(enemy->EnemyMasterId))
            enemies.push_back(std::move(enemy));
    return enemies;
}
std::shared_ptr<GalleryAchievementEnemy> GalleryModel::Copy(int32_t galleryMasterId) const {
    const auto* stored = GalleryAchievements().TryGetItem(galleryMasterId);
    const auto* enemy = stored ? dynamic_cast<const GalleryAchievementEnemy*>(stored->get()) : nullptr;
    return enemy ? std::make_shared<GalleryAchievementEnemy>(*enemy) : nullptr;
}

// ── what is learned

void GalleryModel::AddGalleryAchievements(const Achievements& found) {
    std::vector<SyncDifferenceItem> changes;
    std::vector<int32_t> tamed;
    int32_t ranchSize = GetTamedCount();  // with those that were known before and are tamed now
    for (const auto& achievement : found) {
        const int32_t id = achievement->GalleryMasterId;
        const auto* enemy = dynamic_cast<const GalleryAchievementEnemy*>(achievement.get());
        if (enemy && enemy->IsTamed) tamed.push_back(id);
        if (const auto sum = enemy ? Copy(id) : nullptr) {
            ranchSize += enemy->IsTamed && !sum->IsTamed;
            *sum += *enemy;
            changes.push_back(SyncDifferenceItem::Update(&SyncRepository::GalleryAchievements, sum));
        } else {  // counts only when it is new
            changes.push_back(SyncDifferenceItem::Add(&SyncRepository::GalleryAchievements, achievement));
        }
    }
    // While the ranch is small, a newly tamed enemy becomes a favourite.
    auto favorites = FavoriteMonsters();
    const auto known = favorites.size(), maximum = size_t(Masters().GallerySettingMaster()->FavoriteMaxCount);
    for (const int32_t id : tamed)
        if (ranchSize < int32_t(maximum) && favorites.size() < maximum && !std::ranges::count(favorites, id))
            favorites.push_back(id);
    if (favorites.size() > known) changes.push_back(FavoritesChange(favorites));
    if (!changes.empty()) Change(changes);
}
std::vector<SyncDifferenceItem> GalleryModel::LearnItems(const std::vector<Item>& items) const {
    std::vector<SyncDifferenceItem> changes;
    for (const Item& item : items) {
        const auto* entry = GetGalleryMaster(Masters(), item.ItemMasterId);
        if (!entry || GalleryAchievements().TryGetItem(entry->Id)) continue;
        const auto achievement = std::make_shared<GalleryAchievementItem>();
        achievement->GalleryMasterId = entry->Id;
        achievement->ItemMasterId = item.ItemMasterId;
        achievement->IsAcquired = true;
        changes.push_back(SyncDifferenceItem::Add(&SyncRepository::GalleryAchievements, achievement));
    }
    return changes;
}
void GalleryModel::LearnHeadgears() {
    std::vector<Item> owned;
    for (const auto* headgear : Parent.ItemModel->GetHeadgearItemsForAllCharacters())
        owned.push_back({.ItemMasterId = headgear->Id});
    if (const auto changes = LearnItems(owned); !changes.empty()) Change(changes);
}
void GalleryModel::AddTotalDungeonPlayTimeSeconds(int32_t dungeonPlayTimeSeconds) {
    Change({SyncDifferenceItem::Update(&SyncRepository::TotalDungeonPlayTimeSeconds,
                                       Repository().TotalDungeonPlayTimeSeconds.Item() + dungeonPlayTimeSeconds)});
}

// ── how much of it

int32_t GalleryModel::GetGalleryTotalCount() const {
    size_t count = Masters().Galleries().size();
    for (const auto& gallery : Masters().Galleries())
        if (const auto* enemy = dynamic_cast<const GalleryMasterEnemy*>(gallery.get()))
            count += enemy->EnemyMasters().front()->IsDropCrystal();  // the crystal counts separately
    return int32_t(count);
}
int32_t GalleryModel::GetGalleryCurrentCount() const {
    return int32_t(GalleryAchievements().Count() +
                   std::ranges::count_if(Enemies(), [](const auto& enemy) { return enemy->CrystalDroppedCount > 0; }));
}
int32_t GalleryModel::GetDefeatedEnemyTotalCount() const {
    return int32_t(std::ranges::count_if(Enemies(), [](const auto& enemy) { return enemy->KilledCount > 0; }));
}
int32_t GalleryModel::GetCanTameCount() const {
    return int32_t(std::ranges::count_if(Masters().Galleries(), [](const auto& gallery) {
        const auto* enemy = dynamic_cast<const GalleryMasterEnemy*>(gallery.get());
        return enemy && enemy->EnemyMasters().front()->CanCapture();
    }));
}

// ── the ranch

GalleryModel::EnemyAchievements GalleryModel::GetAllTamedEnemies() const {
    auto enemies = Enemies();
    std::erase_if(enemies, [&](const auto& enemy) {
        return !enemy->IsTamed || Masters().GetEnemy(enemy->EnemyMasterId)->IsBoss;
    });
    return enemies;
}
int32_t GalleryModel::GetTamedCount() const {
    return int32_t(GetAllTamedEnemies().size());
}
std::vector<const GalleryMasterEnemy*> GalleryModel::GetTameEnemies(EnemyType type) const {
    std::vector<const GalleryMasterEnemy*> entries;
    for (const auto& enemy : GetAllTamedEnemies())
        if (Masters().GetEnemy(enemy->EnemyMasterId)->Type == type) entries.push_back(EntryOf(Masters(), *enemy));
    return entries;
}
bool GalleryModel::IsTamedEnemy(int32_t enemyMasterId) const {
    const auto* entry = FindGalleryMasterEnemy(Masters(), enemyMasterId);
    const auto enemy = entry ? Copy(entry->Id) : nullptr;
    return enemy && enemy->IsTamed;
}
std::vector<int32_t> GalleryModel::FavoriteMonsters() const {
    std::vector<int32_t> ids;
    for (const auto& favorite : Repository().FavoriteMonsters.Items()) ids.push_back(favorite.GalleryMasterId);
    return ids;
}
void GalleryModel::UpdateFavoriteMonsters(const std::vector<int32_t>& galleryMasterIds) {
    Change({FavoritesChange(galleryMasterIds)});
}

// ── rewards

const DictionaryInventory<Id>& GalleryModel::OpenedGalleryGiftIds() const {
    return Repository().OpenedGalleryGiftIds;
}
std::vector<const GalleryReward*> GalleryModel::GetGalleryRewards() const {
    std::vector<const GalleryReward*> reached;
    const auto add = [&](const std::vector<GalleryReward>& rewards, int32_t count) {
        for (const auto& reward : rewards)
            if (count >= reward.Count && !OpenedGalleryGiftIds().TryGetItem(reward.GiftMasterId))
                reached.push_back(&reward);
    };
    add(Masters().GallerySettingMaster()->GalleryRewards, GetGalleryCurrentCount());
    add(Masters().GallerySettingMaster()->RanchRewards, GetTamedCount());
    return reached;
}
void GalleryModel::OpenGalleryReward(int32_t giftMasterId) {
    const auto* gift = Masters().GetGift(giftMasterId);
    if (gift && !OpenedGalleryGiftIds().TryGetItem(giftMasterId))
        Parent.ItemModel->AddStorehouseItems(
            gift->Items, {SyncDifferenceItem::Add(&SyncRepository::OpenedGalleryGiftIds, {giftMasterId})});
}

}  // namespace pelmora
