#include "progress.h"

#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "player.h"

namespace pelmora::drive {

void GiveItems(GameModel& game, ItemStorageType place, int32_t itemMasterId, int32_t value, int32_t count) {
    if (!game.Masters()->GetItem(itemMasterId)) throw Failure("there is no item " + std::to_string(itemMasterId));
    RewardItem item{itemMasterId, value};
    item.SetRepository(*game.Masters());
    const std::vector items(size_t(count), item);
    if (place == ItemStorageType::Baggage)
        game.ItemModel->AddBaggageItems(items);
    else
        game.ItemModel->AddStorehouseItems(items);
}

void ClearDungeon(GameModel& game, int32_t dungeonMasterId) {
    const auto* dungeon = game.Masters()->GetDungeon(dungeonMasterId);
    if (!dungeon) throw Failure("there is no dungeon " + std::to_string(dungeonMasterId));
    // A ranking tells its runs apart by their dates, and no tick passes between two of these.
    const auto date = engine::Engine::Current().Date().AddSeconds(
        -60 * (100 * game.DungeonModel->GetTotalPlayCount(dungeonMasterId) + dungeonMasterId));
    const int32_t floors = dungeon->FloorCount;
    game.DungeonModel->AddAdventureResult({.DungeonMasterId = dungeonMasterId,
                                           .CharacterMasterId = game.CharacterModel->LatestSelectedCharacterId(),
                                           .ResultType = DungeonResultType::GameClear,
                                           .Level = floors,
                                           .ElapsedTurns = 200 * floors,
                                           .ElapsedSeconds = 120 * floors,
                                           .CompletedFloorNumber = floors,
                                           .Score = 1000 * floors,
                                           .Date = date,
                                           .AppInternalVersion = kCurrentRankingDataVersion});
    game.GalleryModel->AddTotalDungeonPlayTimeSeconds(120 * floors);
}

void TameEnemy(GameModel& game, int32_t enemyMasterId) {
    const auto* gallery = FindGalleryMasterEnemy(*game.Masters(), enemyMasterId);
    if (!gallery) throw Failure("the gallery has no enemy " + std::to_string(enemyMasterId));
    const auto record = std::make_shared<GalleryAchievementEnemy>();
    record->GalleryMasterId = gallery->Id;
    record->EnemyMasterId = enemyMasterId;
    record->KilledCount = 1;
    record->IsTamed = true;
    game.GalleryModel->AddGalleryAchievements({record});
}

}  // namespace pelmora::drive
