// Hands the game's models and tables to the models of dialogs, so that no dialog has to look for them:
//     co_await ShowAsync(GetDialogGroup(), GetDialogModels(*this).CreateSoundSetting());
// A dialog model that needs nothing but its caller's arguments is made by its constructor.
#pragma once
#include "ui/element.h"

namespace pelmora {

class DungeonAchievementRecorder;
class GameModel;
struct Item;
enum class ItemStorageType : int32_t;
struct ShopMaster;
enum class GalleryMasterType : int32_t;
struct AdventureResult;

class DialogModelFactory {
public:
    explicit DialogModelFactory(GameModel& game) : Game(game) {}
    GameModel& Game;  // asked at each call: another language brings other tables

    // ── title and options

    AnyModel CreateSoundSetting() const;

    // ── a run

    // ── choosing a dungeon, a character, an expedition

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
};

// The main scene's, from the data bag above a view.
inline DialogModelFactory& GetDialogModels(const engine::Component& view) {
    return *GetDataBagValue<DialogModelFactory>(view);
}

}  // namespace pelmora
