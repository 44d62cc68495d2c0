#include "app/shell/dialog_model_factory.h"

#include <stdexcept>

#include "app/dungeonpage/adventure_result_detail_dialog.h"
#include "app/dungeonpage/adventure_result_selection_dialog.h"
#include "app/dungeonpage/setting_dialog.h"
#include "app/home/dialogs/character_selection_dialog.h"
#include "app/home/dialogs/dungeon_checkpoint_dialog.h"
#include "app/home/dialogs/dungeon_confirmation_dialog.h"
#include "app/home/dialogs/dungeon_detail_dialog.h"
#include "app/home/dialogs/dungeon_selection_dialog.h"
#include "app/home/dialogs/expedition_dialogs.h"
#include "app/home/dialogs/headgear_dialogs.h"
#include "app/home/dialogs/puzzle_floor_selection_dialog.h"
#include "app/home/ranch/favorite_monsters_dialog.h"
#include "app/shell/option_menu_dialog.h"
#include "app/shell/sound_setting_dialog.h"
#include "app/shell/title_setting_dialog.h"
#include "app/storehouse/home_item_operation_dialog.h"
#include "app/storehouse/home_item_selection_dialog.h"
#include "app/storehouse/memories/gallery_reward_dialogs.h"
#include "app/storehouse/memories/gallery_selection_dialog.h"
#include "app/storehouse/memories/memories_dialog.h"
#include "app/storehouse/memories/play_record_dialog.h"
#include "app/storehouse/memories/ranking_selection_dialog.h"
#include "app/storehouse/selling_dialogs.h"
#include "app/storehouse/shop_dialogs.h"
#include "app/storehouse/shop_purchase_dialog.h"
#include "gamemodels/backup_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"

namespace pelmora {

// ── title and options

AnyModel DialogModelFactory::CreateTitleSetting(ICloudStorage& cloud, LoadingIndicator& loading,
                                                bool isCloudMenu) const {
    return std::make_shared<TitleSettingDialogModel>(Game, cloud, loading, Game.DungeonModel->HasStoredRun(),
                                                     isCloudMenu);
}
AnyModel DialogModelFactory::CreateOptionMenu() const {
    return std::make_shared<OptionMenuDialogModel>(Game);
}
AnyModel DialogModelFactory::CreateSoundSetting() const {
    return std::make_shared<SoundSettingDialogModel>(*Game.OptionModel);
}

// ── a run

AnyModel DialogModelFactory::CreateDungeonSetting() const {
    return std::make_shared<DungeonSettingDialogModel>(*Game.OptionModel);
}

// ── choosing a dungeon, a character, an expedition

AnyModel DialogModelFactory::CreateDungeonSelection() const {
    return std::make_shared<DungeonSelectionDialogModel>(*Game.DungeonModel);
}
AnyModel DialogModelFactory::CreateDungeonDetail(const DungeonMaster& dungeon) const {
    return std::make_shared<DungeonDetailDialogModel>(*Game.DungeonModel, dungeon);
}
AnyModel DialogModelFactory::CreateDungeonConfirmation(int32_t dungeonId, int32_t characterId) const {
    return std::make_shared<DungeonConfirmationDialogModel>(dungeonId, characterId, *Game.Masters(), *Game.ItemModel,
                                                            *Game.DungeonModel);
}
AnyModel DialogModelFactory::CreateDungeonCheckpoint(int32_t dungeonId, const Checkpoint& checkpoint) const {
    return std::make_shared<DungeonCheckpointDialogModel>(*Game.Masters(), dungeonId, checkpoint);
}
AnyModel DialogModelFactory::CreatePuzzleFloorSelection(int32_t dungeonId) const {
    const auto* dungeon = Game.Masters()->GetDungeon(dungeonId);
    if (!dungeon) throw std::out_of_range("there is no dungeon " + std::to_string(dungeonId));
    return std::make_shared<PuzzleFloorSelectionDialogModel>(*dungeon, *Game.DungeonModel, *Game.ItemModel);
}
AnyModel DialogModelFactory::CreateCharacterSelection(std::optional<int32_t> dungeonId, int32_t baseCharacterId,
                                                      std::optional<int32_t> selectedCharacterId) const {
    return std::make_shared<CharacterSelectionDialogModel>(*Game.Masters(), *Game.CharacterModel, *Game.ItemModel,
                                                           dungeonId, baseCharacterId, selectedCharacterId);
}
AnyModel DialogModelFactory::CreateHeadgearSelection(int32_t characterId) const {
    return std::make_shared<HeadgearSelectionDialogModel>(*Game.ItemModel, characterId);
}
AnyModel DialogModelFactory::CreateHeadgearDetail(const ItemMaster& headgear, int32_t characterId) const {
    return std::make_shared<HeadgearDetailDialogModel>(*Game.Masters(), headgear, characterId);
}
AnyModel DialogModelFactory::CreateExpeditionSelection() const {
    return std::make_shared<ExpeditionSelectionDialogModel>(*Game.ExpeditionModel, *Game.Masters());
}
AnyModel DialogModelFactory::CreateExpeditionDetail(int32_t expeditionId) const {
    return std::make_shared<ExpeditionDetailDialogModel>(*Game.Masters(), *Game.ItemModel, *Game.ExpeditionModel,
                                                         expeditionId);
}

// ── storehouse and shops

AnyModel DialogModelFactory::CreateHomeItemSelection(ItemStorageType place) const {
    return std::make_shared<HomeItemSelectionDialogModel>(*Game.ItemModel, *Game.CharacterModel, place);
}
AnyModel DialogModelFactory::CreateHomeItemOperation(const Item& item, ItemStorageType place) const {
    return std::make_shared<HomeItemOperationDialogModel>(*Game.ItemModel, item, place);
}
AnyModel DialogModelFactory::CreateHomeItemSelling(const std::vector<Item>& items) const {
    return std::make_shared<HomeItemSellingDialogModel>(*Game.ItemModel, items);
}
AnyModel DialogModelFactory::CreateShop() const {
    return std::make_shared<ShopDialogModel>(*Game.ShopModel, *Game.ItemModel);
}
AnyModel DialogModelFactory::CreateMedalShop() const {
    return std::make_shared<MedalShopDialogModel>(*Game.ShopModel, *Game.ItemModel);
}
AnyModel DialogModelFactory::CreateShopPurchase(const ShopMaster& row) const {
    return std::make_shared<ShopPurchaseDialogModel>(Game, row);
}

// ── memories and galleries

AnyModel DialogModelFactory::CreateMemories() const {
    return std::make_shared<MemoriesDialogModel>(*Game.Masters(), *Game.GalleryModel);
}
AnyModel DialogModelFactory::CreateRankingSelection() const {
    return std::make_shared<RankingSelectionDialogModel>(*Game.DungeonModel);
}
AnyModel DialogModelFactory::CreatePlayRecord() const {
    return std::make_shared<PlayRecordDialogModel>(Game.BackupModel->TotalDungeonPlayTimeSeconds(), *Game.GalleryModel);
}
AnyModel DialogModelFactory::CreateGallerySelection(GalleryMasterType type,
                                                    const DungeonAchievementRecorder* recorder) const {
    return std::make_shared<GallerySelectionDialogModel>(type, recorder, *Game.GalleryModel, *Game.Masters());
}
AnyModel DialogModelFactory::CreateGalleryRewardSelection(bool isRanchReward) const {
    return std::make_shared<GalleryRewardSelectionDialogModel>(*Game.Masters(), *Game.GalleryModel, isRanchReward);
}
AnyModel DialogModelFactory::CreateAdventureResultSelection() const {
    return std::make_shared<AdventureResultSelectionDialogModel>(*Game.DungeonModel, *Game.Masters());
}
AnyModel DialogModelFactory::CreateAdventureResultSelection(int32_t dungeonMasterId,
                                                            const AdventureResult* latest) const {
    return std::make_shared<AdventureResultSelectionDialogModel>(*Game.DungeonModel, dungeonMasterId, latest,
                                                                 *Game.Masters());
}
AnyModel DialogModelFactory::CreateAdventureResultDetail(const AdventureResult& result,
                                                         bool protectButtonEnabled) const {
    return std::make_shared<AdventureResultDetailDialogModel>(*Game.Masters(), result, *Game.DungeonModel,
                                                              protectButtonEnabled);
}
AnyModel DialogModelFactory::CreateAdventureResultDetailReplay(const AdventureResult& result) const {
    return std::make_shared<AdventureResultDetailReplayDialogModel>(*Game.Masters(), result, *Game.DungeonModel);
}

// ── ranch

AnyModel DialogModelFactory::CreateFavoriteMonsters() const {
    return std::make_shared<FavoriteMonstersDialogModel>(*Game.GalleryModel, *Game.Masters());
}

}  // namespace pelmora
