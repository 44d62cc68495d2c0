// Hands the game's models and tables to the models of dialogs, so that no dialog has to look for them:
//     co_await ShowAsync(GetDialogGroup(), GetDialogModels(*this).CreateSoundSetting());
// A dialog model that needs nothing but its caller's arguments is made by its constructor.
#pragma once
#include "ui/element.h"

namespace pelmora {

class DungeonAchievementRecorder;
class GameModel;
class ICloudStorage;
class LoadingIndicator;
struct Item;
enum class ItemStorageType : int32_t;
struct ShopMaster;
enum class GalleryMasterType : int32_t;
struct AdventureResult;
struct Checkpoint;
struct DungeonMaster;
struct ItemMaster;

class DialogModelFactory {
public:
    explicit DialogModelFactory(GameModel& game) : Game(game) {}
    GameModel& Game;  // asked at each call: another language brings other tables

    // ── title and options

    AnyModel CreateTitleSetting(ICloudStorage& cloud, LoadingIndicator& loading, bool isCloudMenu) const;
    AnyModel CreateOptionMenu() const;
    AnyModel CreateSoundSetting() const;

    // ── a run

    AnyModel CreateDungeonSetting() const;

    // ── choosing a dungeon, a character, an expedition

    AnyModel CreateDungeonSelection() const;
    AnyModel CreateDungeonDetail(const DungeonMaster& dungeon) const;
    AnyModel CreateDungeonConfirmation(int32_t dungeonId, int32_t characterId) const;
    AnyModel CreateDungeonCheckpoint(int32_t dungeonId, const Checkpoint& checkpoint) const;
    AnyModel CreatePuzzleFloorSelection(int32_t dungeonId) const;
    AnyModel CreateCharacterSelection(std::optional<int32_t> dungeonId, int32_t baseCharacterId,
                                      std::optional<int32_t> selectedCharacterId) const;
    AnyModel CreateHeadgearSelection(int32_t characterId) const;
    AnyModel CreateHeadgearDetail(const ItemMaster& headgear, int32_t characterId) const;
    AnyModel CreateExpeditionSelection() const;
    AnyModel CreateExpeditionDetail(int32_t expeditionId) const;

    // ── storehouse and shops

    AnyModel CreateHomeItemSelection(ItemStorageType place) const;
    AnyModel CreateHomeItemOperation(const Item& item, ItemStorageType place) const;
    AnyModel CreateHomeItemSelling(const std::vector<Item>& items) const;
    AnyModel CreateShop() const;
    AnyModel CreateMedalShop() const;
    AnyModel CreateShopPurchase(const ShopMaster& row) const;

    // ── memories and galleries

    AnyModel CreateMemories() const;
    AnyModel CreateRankingSelection() const;
    AnyModel CreatePlayRecord() const;
    AnyModel CreateGallerySelection(GalleryMasterType type, const DungeonAchievementRecorder* recorder = nullptr) const;
    AnyModel CreateGalleryRewardSelection(bool isRanchReward) const;
    AnyModel CreateAdventureResultSelection() const;  // the history
    AnyModel CreateAdventureResultSelection(int32_t dungeonMasterId, const AdventureResult* latest = nullptr) const;
    AnyModel CreateAdventureResultDetail(const AdventureResult& result, bool protectButtonEnabled) const;
    AnyModel CreateAdventureResultDetailReplay(const AdventureResult& result) const;

    // ── ranch

    AnyModel CreateFavoriteMonsters() const;
};

// The main scene's, from the data bag above a view.
inline DialogModelFactory& GetDialogModels(const engine::Component& view) {
    return *GetDataBagValue<DialogModelFactory>(view);
}

}  // namespace pelmora
