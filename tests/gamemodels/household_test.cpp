// A household played with the game's own tables. Its state is read as a player would: names, and a * on what is worn.
#include <gtest/gtest.h>

#include "debug/debug_progress.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/product_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/tables.h"
#include "savedata/sync_repository.h"
#include "storage/storage.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

constexpr int32_t kRusk = 1, kBrioche = 2, kCaraway = 3, kPuff = 4;  // the first two carry 20 and 14 things

struct Household : testing::Test {
    TemporaryFolder Folder;
    std::unique_ptr<GameModel> Game;
    ItemModel* Items = nullptr;
    ShopModel* Shop = nullptr;

    Household() { Restart(); }
    void Restart() {
        const auto storage = std::make_shared<LocalFolderStorage>(Folder.Path);
        Game = std::make_unique<GameModel>(storage, storage->OpenFolder("Cache"), "0123456789abcdef0123456789ABCDEF");
        Game->SetMasters({std::shared_ptr<void>(), &Masters()});
        Game->LoadSyncResult();
        Items = Game->ItemModel.get();
        Shop = Game->ShopModel.get();
    }

    static const ItemMaster& Named(const std::string& name) {
        const auto found = std::ranges::find(Masters().Items(), name, &ItemMaster::Name);
        if (found == Masters().Items().end()) throw std::runtime_error("there is no item " + name);
        return *found;
    }
    static RewardItem Reward(const std::string& name, int32_t value = 0) {
        return {.ItemMasterId = Named(name).Id, .Value = value, ._masters = &Masters()};
    }
    const ShopMaster* Sold(const std::string& name) const {
        for (const auto* row : Shop->SellingItems())
            if (row->Item.ItemMaster()->Name == name) return row;
        return nullptr;
    }
    const ShopMaster& Offered(const std::string& name) const {
        const auto* row = Sold(name);
        return row ? *row : throw std::runtime_error("no shop offers " + name);
    }
    bool Buy(const std::string& name) { return Shop->BuyItem(Offered(name)); }

    std::string Text(const DictionaryInventory<Item>& place) const {
        std::string text;
        for (const Item& item : place.Items())
            text += (text.empty() ? "" : ", ") + item.ItemMaster()->GetDisplayName(item.Value) +
                    (Items->EquippedItemIds().TryGetItem(item.Id) ? "*" : "");
        return text;
    }
    std::string Baggage() const { return Text(Items->BaggageItems()); }
    std::string Storehouse() const { return Text(Items->StorehouseItems()); }
    // By the place in the baggage, or behind it in the storehouse.
    int32_t IdAt(size_t index) const {
        auto all = Items->BaggageItems().Items();
        std::ranges::copy(Items->StorehouseItems().Items(), std::back_inserter(all));
        return all.at(index).Id;
    }
    void Equip(size_t index) { Items->Equip(Items->BaggageItems().GetItem(IdAt(index))); }
};

TEST_F(Household, BuysWearsStoresAndSells) {
    Items->AddGold(1000);
    for (const char* name : {"Bun", "Rolling Pin", "Pot Lid", "Rolling Pin"}) EXPECT_TRUE(Buy(name)) << name;
    EXPECT_EQ(Items->Gold().Item(), 1000 - 60 - 280 - 240 - 280);
    EXPECT_FALSE(Buy("Rolling Pin"));
    Equip(0);
    EXPECT_EQ(Baggage(), "Bun, Rolling Pin, Pot Lid, Rolling Pin");
    for (const size_t index : {1, 2, 3}) Equip(index);
    EXPECT_EQ(Baggage(), "Bun, Rolling Pin, Pot Lid*, Rolling Pin*");
    EXPECT_EQ(Items->EquippedWeapon()->Id, IdAt(3));
    Equip(2);
    EXPECT_FALSE(Items->EquippedShield());
    Equip(2);

    EXPECT_TRUE(Items->MoveToStorehouse({IdAt(2), IdAt(1)}));
    EXPECT_EQ(Baggage(), "Bun, Rolling Pin*");
    EXPECT_EQ(Storehouse(), "Rolling Pin, Pot Lid");
    Items->SellItem({IdAt(1), IdAt(3)});
    EXPECT_EQ(Items->Gold().Item(), 140 + 60 + 50);
    EXPECT_TRUE(Items->MoveToBaggage(kRusk, {IdAt(1)}));
    Restart();
    EXPECT_EQ(Baggage(), "Bun, Rolling Pin");
    EXPECT_EQ(Storehouse(), "");
    EXPECT_EQ(Items->Gold().Item(), 250);
    EXPECT_TRUE(Items->EquippedItems().empty());
}

TEST_F(Household, HasOnlySoMuchRoom) {
    Items->AddStorehouseItems(std::vector(19, Reward("Bun")));
    std::vector<int32_t> ids;
    for (const Item& item : Items->StorehouseItems().Items()) ids.push_back(item.Id);
    EXPECT_FALSE(Items->MoveToBaggage(kBrioche, ids));
    EXPECT_TRUE(Items->MoveToBaggage(kRusk, ids));
    EXPECT_TRUE(Items->IsBaggageFull(kBrioche));
    EXPECT_TRUE(Shop->CanBuyItem(kRusk, Named("Bun")));
    EXPECT_FALSE(Shop->CanBuyItem(kBrioche, Named("Bun")));
    EXPECT_TRUE(Shop->CanBuyItem(kBrioche, Named("Storehouse Shelf")));

    Items->AddStorehouseItems(std::vector(30, Reward("Bun")));
    EXPECT_FALSE(Items->MoveToStorehouse(ids));
    Items->AddGold(ItemModel::MaximumGoldValue);
    const auto* shelf = Items->GetExtendStorehouseItem();
    EXPECT_TRUE(Shop->BuyItem(*shelf));
    EXPECT_NE(Items->GetExtendStorehouseItem(), shelf);
    EXPECT_FALSE(Shop->IsAvailablePurchase(*shelf));
    EXPECT_EQ(Items->StorehouseCapacity(), 50);
    EXPECT_TRUE(Items->MoveToStorehouse(ids));
}

TEST_F(Household, PutsEveryRewardWhereItBelongs) {
    Items->AddGold(ItemModel::MaximumGoldValue - 10);
    Items->AddStorehouseItems({Reward("Medal", 5), Reward("Bun"), Reward("Gold", 100), Reward("Errand Ticket", 2),
                               Reward("Chef Hat"), Reward("Toothpicks", 7)});
    EXPECT_EQ(Storehouse(), "Bun, Toothpicks(7)");
    EXPECT_EQ(IdAt(0), 1);
    EXPECT_EQ(Items->Gold().Item(), ItemModel::MaximumGoldValue);
    EXPECT_EQ(Items->Medal().Item(), 5);
    EXPECT_EQ(Game->Repository->ExpeditionTicket.Item(), 2);
    Items->AddMedal(-8);
    EXPECT_EQ(Items->Medal().Item(), 0);
}

TEST_F(Household, SortsItsThingsAndFillsTheStacksOfArrows) {
    const std::vector rewards{Reward("Bun"),
                              Reward("Toothpicks", 90),
                              Reward("Skewers", 8),
                              Reward("Rolling Pin", 1),
                              Reward("Toothpicks", 40),
                              Reward("Bread Knife"),
                              Reward("Toothpicks", 99)};
    Items->AddBaggageItems(rewards);
    Equip(4);
    Equip(5);
    Items->Sort(ItemStorageType::Baggage);
    EXPECT_EQ(Baggage(),
              "Bread Knife*, Toothpicks(99)*, Rolling Pin +1, Skewers(8), Toothpicks(99), Toothpicks(31), Bun");
    Items->AddStorehouseItems(rewards);
    Items->Sort(ItemStorageType::Storehouse);
    EXPECT_EQ(Storehouse(),
              "Bread Knife, Rolling Pin +1, Skewers(8), Toothpicks(99), Toothpicks(99), Toothpicks(31), Bun");
}

TEST_F(Household, TakesInWhatARunBringsHomeAndThenOffersBread) {
    Items->AddStorehouseItems(std::vector(2, Reward("Herb Tea")));
    Items->AddBaggageItems({Reward("Pot Lid")});
    EXPECT_TRUE(Items->CanAcquisitionBreadChanged().Value());
    Items->MovePlayerBaggageFromDungeonToHome({7, 8, 2},
                                              {{.Id = 7, .ItemMasterId = Named("Rolling Pin").Id, .Value = 2},
                                               {.Id = 8, .ItemMasterId = Named("Soothing Crystal").Id},
                                               {.Id = 9, .ItemMasterId = Named("Toothpicks").Id, .Value = 3}});
    EXPECT_EQ(Baggage(), "Rolling Pin +2*, Toothpicks(3)");
    EXPECT_EQ(IdAt(1), 6);  // nobody else has it, not even the crystal that is gone

    EXPECT_TRUE(Items->AddBread(kRusk));
    EXPECT_EQ(Baggage(), "Rolling Pin +2*, Toothpicks(3), Bun");
    Items->SellItem({IdAt(2)});
    EXPECT_FALSE(Items->CanAcquisitionBread());
    Game->Repository->IsAcquiredBread.Update(false);
    EXPECT_TRUE(Items->CanAcquisitionBreadChanged().Value());
    Items->AddStorehouseItems({Reward("Bun")});
    EXPECT_FALSE(Items->CanAcquisitionBreadChanged().Value());
}

TEST_F(Household, TheShopsOfferWhatIsNotYetOwned) {
    int told = 0;
    const auto subscription = Shop->SellingItemChanged().Subscribe([&] { ++told; });
    Items->AddGold(5000);
    Items->AddMedal(20);
    EXPECT_FALSE(Shop->IsNew(Offered("Bun")));
    EXPECT_FALSE(Sold("Big Loaf"));
    Shop->UpdateLineup();
    Game->Repository->DungeonRecords.Update([] {
        ActionRecordDungeon record;
        record.MasterId = 2;
        record.AchievedCount = 1;
        return record;
    }());
    EXPECT_TRUE(Shop->IsNew(Offered("Big Loaf")));
    EXPECT_FALSE(Shop->IsNew(Offered("Bun")));

    // Rusk's cap and Brioche's hat; the third is won.
    EXPECT_TRUE(Shop->CanEquipShopItem(Offered("Delivery Cap")));
    EXPECT_FALSE(Shop->CanEquipShopItem(Offered("Chef Hat")));
    EXPECT_TRUE(Buy("Delivery Cap") && Buy("Chef Hat"));
    EXPECT_EQ(Items->Medal().Item(), 10);
    Game->Repository->AcquiredItemIds.Add({Named("Cat Ears").Id});
    for (const char* name : {"Delivery Cap", "Chef Hat", "Cat Ears"}) EXPECT_FALSE(Sold(name)) << name;
    EXPECT_EQ(Items->GetHeadgearItemsForAllCharacters(),
              (std::vector{&Named("Delivery Cap"), &Named("Chef Hat"), &Named("Cat Ears")}));
    EXPECT_EQ(Items->GetHeadgearItems(kBrioche), std::vector{&Named("Chef Hat")});
    EXPECT_EQ(Baggage(), "");
    EXPECT_EQ(told, 3);

    Items->EquipHeadgear(kBrioche, Named("Chef Hat").Id);
    Items->EquipHeadgear(kRusk, Named("Delivery Cap").Id);
    Items->EquipHeadgear(kBrioche, {});
    Restart();
    EXPECT_EQ(Items->GetEquippedHeadgear(kRusk), Masters().GetItem(Named("Delivery Cap").Id));
    EXPECT_FALSE(Items->GetEquippedHeadgear(kBrioche));
}

TEST_F(Household, TheShopsOfferAgainWhatCouldNotBeSavedAsBought) {
    Items->AddGold(5000);
    bool isOffered = true;
    const auto subscription = Shop->SellingItemChanged().Subscribe([&] { isOffered = Sold("Delivery Cap"); });
    EXPECT_THROW(Game->ChangeTogether([&] {
        EXPECT_TRUE(Buy("Delivery Cap"));
        EXPECT_FALSE(isOffered);
        throw std::runtime_error("the disk is full");
    }),
                 std::runtime_error);
    EXPECT_TRUE(isOffered);
}

TEST_F(Household, GreetsWhoeverMovesInOnce) {
    auto& characters = *Game->CharacterModel;
    EXPECT_FALSE(characters.GetNewCharacterId());
    EXPECT_EQ(characters.LatestSelectedCharacterId(), kRusk);
    const ProductMaster& brioche = *Masters().GetProduct(1);
    Items->AddGold(2999);
    EXPECT_FALSE(Game->ProductModel->BuyItem(brioche));
    EXPECT_FALSE(characters.IsUnlocked(kBrioche));
    Items->AddGold(1);
    EXPECT_TRUE(Game->ProductModel->BuyItem(brioche));
    EXPECT_EQ(Items->Gold().Item(), 0);
    EXPECT_TRUE(characters.IsNewCharacter(kBrioche));
    EXPECT_EQ(characters.GetNewCharacterId(), kBrioche);
    characters.SetDisplayedNewCharacter(kBrioche);
    characters.SetLatestSelectedCharacterId(kBrioche);

    const auto copy = Game->Repository->ToSyncResult();
    characters.UnlockCharacter(kPuff);
    characters.UnlockCharacter(kCaraway);
    for (const int32_t next : {kCaraway, kPuff}) {
        EXPECT_EQ(characters.GetNewCharacterId(), next);
        characters.SetDisplayedNewCharacter(next);
    }
    EXPECT_FALSE(characters.GetNewCharacterId());

    Restart();
    EXPECT_FALSE(Game->CharacterModel->GetNewCharacterId());
    Game->ResetSyncResult({});
    EXPECT_FALSE(Game->CharacterModel->IsUnlocked(kBrioche));
    Game->ResetSyncResult(copy);
    EXPECT_TRUE(Game->CharacterModel->IsUnlocked(kBrioche));
    EXPECT_FALSE(Game->CharacterModel->GetNewCharacterId()) << "a copy brings old friends";
    EXPECT_EQ(Game->CharacterModel->LatestSelectedCharacterId(), kBrioche);
}

struct Gallery : Household {
    // Of one run: enemies by entry, each killed twice.
    void Meet(std::vector<int32_t> entries, bool isTamed = false) {
        GalleryModel::Achievements found;
        for (const int32_t id : entries) {
            auto enemy = std::make_shared<GalleryAchievementEnemy>();
            enemy->GalleryMasterId = id;
            enemy->EnemyMasterId = dynamic_cast<const GalleryMasterEnemy*>(Masters().GetGallery(id))->EnemyMasterId();
            enemy->KilledCount = 2;
            enemy->IsTamed = isTamed;
            found.push_back(enemy);
        }
        Game->GalleryModel->AddGalleryAchievements(found);
    }
    std::vector<int32_t> Rewards() const {
        std::vector<int32_t> gifts;
        for (const auto* reward : Game->GalleryModel->GetGalleryRewards()) gifts.push_back(reward->GiftMasterId);
        return gifts;
    }
};

TEST_F(Gallery, SumsUpTheRunsAndRewardsThem) {
    auto& gallery = *Game->GalleryModel;
    Meet({1, 2, 3});
    Meet({1, 2, 3}, true);
    Meet({1});
    const auto* slime = static_cast<GalleryAchievementEnemy*>(gallery.GalleryAchievements().TryGetItem(1)->get());
    EXPECT_EQ(slime->KilledCount, 6);
    EXPECT_TRUE(slime->IsTamed);
    EXPECT_TRUE(gallery.IsTamedEnemy(slime->EnemyMasterId));
    Items->AddStorehouseItems({Reward("Bun"), Reward("Bun")});
    EXPECT_EQ(gallery.GetGalleryCurrentCount(), 4);
    EXPECT_EQ(gallery.GetDefeatedEnemyTotalCount(), 3);

    EXPECT_EQ(Rewards(), std::vector{6001});  // for three at the ranch
    gallery.OpenGalleryReward(6001);
    gallery.OpenGalleryReward(6001);
    EXPECT_EQ(Items->StorehouseItems().Count(), 2u + 5u);
    EXPECT_EQ(Rewards(), std::vector<int32_t>());

    const DebugProgress debug(*Game);
    debug.DebugUnlockAllEnemyAchievements(true, true);
    EXPECT_EQ(gallery.GetGalleryCurrentCount(), gallery.GetGalleryTotalCount());
    EXPECT_EQ(gallery.GetTamedCount(), gallery.GetCanTameCount());
    debug.DebugReleaseAllEnemies();
    EXPECT_EQ(gallery.GetTamedCount(), 0);
    debug.DebugLockAllEnemyAchievements();
    EXPECT_EQ(gallery.GetGalleryCurrentCount(), 0);
}

TEST_F(Gallery, KnowsHeadgearThatIsBoughtWonOrOwnedAlready) {
    const auto known = [&] { return Game->GalleryModel->GetGalleryCurrentCount(); };
    Items->AddGold(10'000);
    Items->AddStorehouseItems({Reward("Chef Hat")});  // which makes it nobody's own
    EXPECT_EQ(known(), 0);
    ASSERT_TRUE(Buy("Delivery Cap"));
    EXPECT_EQ(known(), 1);
    Game->DungeonModel->OpenDungeonReward(831);
    EXPECT_EQ(known(), 2);

    Game->Repository->ChangeImmediate({SyncDifferenceItem::Reset(&SyncRepository::GalleryAchievements, {})});
    Game->SaveSyncResult();  // as a version that didn't note them did
    Restart();
    EXPECT_EQ(known(), 2);
}

TEST_F(Gallery, TheFirstAtTheRanchBecomeFavourites) {
    const auto favorites = [&] { return Game->GalleryModel->FavoriteMonsters(); };
    Meet({1, 2, 3, 4, 5, 6, 7});
    Meet({1, 2, 3, 4, 5}, true);
    EXPECT_EQ(favorites(), (std::vector{1, 2, 3, 4, 5}));
    Game->GalleryModel->UpdateFavoriteMonsters({5, 1});
    Meet({7, 8}, true);  // 7 was known before and makes six
    Restart();
    EXPECT_EQ(favorites(), (std::vector{5, 1}));
}

TEST_F(Gallery, HasRoomForSoManyFavourites) {
    Meet({1, 2, 3, 4, 5, 6, 7, 8, 9}, true);
    EXPECT_EQ(int32_t(Game->GalleryModel->FavoriteMonsters().size()),
              Masters().GallerySettingMaster()->FavoriteMaxCount);
}

}  // namespace
}  // namespace pelmora
