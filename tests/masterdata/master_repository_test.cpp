#include <gtest/gtest.h>

#include <set>

#include "masterdata/tables.h"
#include "tasks/errors.h"
#include "tasks/scheduler.h"

namespace pelmora {
namespace {

TEST(MasterRepository, EveryLanguageHasItsTables) {
    for (const char* language : {"", "en", "zht"}) {
        const auto masters = LoadTables(language);
        EXPECT_EQ(masters->Enemies().size(), Masters().Enemies().size());
    }
    std::set<std::string> names;
    for (const char* language : {"", "en", "zht"}) names.insert(LoadTables(language)->GetItem(400)->Name);
    EXPECT_EQ(names.size(), 3u);
}

TEST(MasterRepository, EveryIdLeadsToItsRow) {
    const MasterRepository& masters = Masters();
    const auto condition = [](const std::shared_ptr<UnlockCondition>& any) {
        if (const auto* dungeon = dynamic_cast<UnlockConditionDungeon*>(any.get())) return !!dungeon->DungeonMaster();
        if (const auto* errand = dynamic_cast<UnlockConditionExpedition*>(any.get()))
            return !!errand->ExpeditionMaster();
        if (const auto* paid = dynamic_cast<UnlockConditionPaid*>(any.get())) return !!paid->ProductMaster();
        return !any;
    };
    const auto all = [](const auto& rows) { return std::find(rows.begin(), rows.end(), nullptr) == rows.end(); };

    for (const auto& row : masters.Dungeons()) {
        EXPECT_TRUE(row.FloorMaster() && condition(row.UnlockCondition)) << row.Id;
        EXPECT_TRUE(!row.TimeAttackInfo || row.TimeAttackInfo->GiftMaster()) << row.Id;
        EXPECT_EQ(!!row.NewAdditionHelpId, !!row.NewAdditionHelpMaster()) << row.Id;
        for (const auto& reward : row.DungeonRewards) {
            EXPECT_TRUE(reward.GiftMaster() || !reward.GiftForEachCharacters.empty()) << row.Id;
            for (const auto& gift : reward.GiftForEachCharacters) EXPECT_TRUE(gift.GiftMaster()) << row.Id;
        }
    }
    for (const auto& row : masters.Floors()) {
        const auto* setting = masters.GetFloorSetting(row.SettingId);
        ASSERT_TRUE(setting) << row.Id;
        EXPECT_EQ(!!setting->FixedFloorId, !!setting->FixedFloorMaster()) << row.Id;
        EXPECT_TRUE(all(setting->ItemMasters())) << row.Id;
    }
    for (const auto& row : masters.FloorItems()) EXPECT_TRUE(row.ItemMaster()) << row.Id;
    for (const auto& row : masters.FloorEnemies()) EXPECT_TRUE(row.EnemyMaster()) << row.Id;
    for (const auto& row : masters.FloorTraps()) EXPECT_TRUE(masters.GetTrap(row.TrapId)) << row.Id;
    for (const auto& row : masters.Enemies()) {
        EXPECT_TRUE(!row.DropCrystal || row.DropCrystal->ItemMaster()) << row.Name;
        EXPECT_EQ(!!row.DropItemTableDungeonMasterId, !!row.DropItemTableDungeonMaster()) << row.Name;
    }
    for (const auto& row : masters.Characters())
        EXPECT_TRUE(condition(row.UnlockCondition) && all(row.HeadgearItemMasters())) << row.Name;
    for (const auto& row : masters.Expeditions()) {
        EXPECT_TRUE(condition(row.UnlockCondition)) << row.Name;
        for (const auto& reward : row.Rewards) EXPECT_TRUE(reward->GetItemMaster()) << row.Name;
    }
    for (const auto& row : masters.Shops()) EXPECT_TRUE(row->Item.ItemMaster() && row->GetPrice()) << row->Id;
    for (const auto& row : masters.Products())
        EXPECT_EQ(!!row.CharacterMaster + !!row.DungeonMaster + !!row.ExpeditionMaster + !!row.ShopMaster, 1)
            << row.Name;
    for (const auto& row : masters.Helps()) EXPECT_EQ(!!row.TipsMasterId, !!row.TipsMaster()) << row.Id;

    const auto& dungeon = *masters.DungeonSettingMaster();
    EXPECT_TRUE(dungeon.BreadItemMaster() && dungeon.RottenFoodItemMaster() && dungeon.EnemyDropItemDungeonMaster());
    EXPECT_TRUE(all(dungeon.ExtraEnemyMaster()) && all(masters.GiftSettingMaster()->StartingGiftMaster()));
    EXPECT_TRUE(masters.GiftSettingMaster()->DailyGiftMaster());
    for (const auto& reward : masters.GallerySettingMaster()->GalleryRewards) EXPECT_TRUE(reward.GiftMaster());
}

TEST(MasterRepository, AProductThatNothingRefersToIsReported) {
    MasterTables tables;
    for (const int32_t id : {1, 2, 3}) tables.Product.push_back({.Id = id});
    for (const int32_t id : {1, 3}) {
        const auto row = std::make_shared<ShopMasterMedal>();
        row->ProductMasterId = id;
        tables.Shop.push_back(row);
    }
    Scheduler scheduler;
    std::string told;
    const auto errors = scheduler.UnhandledException().Subscribe(
        [&](const std::exception_ptr& error) { told += ToStringRecursive(error); });
    const MasterRepository masters(std::move(tables));
    EXPECT_EQ(told, "ProductMasterの逆引きができませんでした id=2\n");
    EXPECT_TRUE(masters.GetProduct(1)->ShopMaster);
    EXPECT_FALSE(masters.GetProduct(3)->ShopMaster);
}

TEST(MasterRepository, WhatIsNotThereIsNull) {
    EXPECT_FALSE(Masters().GetItem({}));
    EXPECT_FALSE(Masters().GetItem(-1));
    EXPECT_FALSE(Masters().GetTermDefinition("Common.cancel"));
    EXPECT_TRUE(Masters().GetLanguage(LanguageCode::En));
    EXPECT_FALSE(Masters().GetLanguage(LanguageCode::Undefined));
    EXPECT_THROW(MasterRepository::Load(JsonSerializerFactory(), [](const std::string&) { return std::nullopt; }),
                 FormatException);
}

}  // namespace
}  // namespace pelmora
