// Hands the game's models and tables to the models of dialogs, so that no dialog has to look for them:
//     co_await ShowAsync(GetDialogGroup(), GetDialogModels(*this).CreateSoundSetting());
// A dialog model that needs nothing but its caller's arguments is made by its constructor.
#pragma once
#include "ui/element.h"

namespace pelmora {

class GameModel;
struct Item;
enum class ItemStorageType : int32_t;
struct ShopMaster;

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

    // ── ranch
};

// The main scene's, from the data bag above a view.
inline DialogModelFactory& GetDialogModels(const engine::Component& view) {
    return *GetDataBagValue<DialogModelFactory>(view);
}

}  // namespace pelmora
