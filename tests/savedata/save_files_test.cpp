#include <gtest/gtest.h>

#include "masterdata/dungeon.h"
#include "masterdata/game_setting.h"
#include "masterdata/master_repository.h"
#include "masterdata/master_tables.h"
#include "savedata/ranking_storage.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

constexpr std::string_view kKey = "0123456789abcdef0123456789ABCDEF";

struct SaveFiles : testing::Test {
    TemporaryFolder Folder;
    std::shared_ptr<IStorage> Storage = std::make_shared<LocalFolderStorage>(Folder.Path);
};

TEST_F(SaveFiles, AreEncipheredInBlocksOf32) {
    const AesCryptography cipher(kKey);
    for (const std::size_t size : {1u, 31u, 64u, 65u, 1000u}) {
        std::string text(size, '\0');
        for (std::size_t i = 0; i < size; i++) text[i] = char(i * 7);
        const auto hidden = cipher.Encrypt(text);
        EXPECT_EQ(hidden.size(), (size + 31) / 32 * 32);
        EXPECT_EQ(cipher.Decrypt(hidden).substr(0, size), text);
        EXPECT_EQ(hidden.find(text.substr(0, 8)), std::string::npos);
    }
    EXPECT_THROW(cipher.Decrypt("cut off"), FormatException);
}

TEST_F(SaveFiles, ThePreviousVersionStandsInForADamagedOne) {
    const SaveDataStorage<Ranking> plain(Storage, kKey), safe(Storage, kKey, true);
    const auto ranking = [](int32_t id) { return Ranking{{{id, {}}}}; };
    for (const int32_t id : {1, 2}) {
        plain.SaveStorage("plain", ranking(id));
        safe.SaveStorage("safe", ranking(id));
    }
    EXPECT_EQ(safe.LoadStorage("safe"), ranking(2));
    for (const auto& content : {std::string(), std::string(64, 'x'), std::string("cut off")}) {
        Storage->Write("safe", content);
        safe.SaveStorage("other", ranking(1));
        EXPECT_EQ(safe.LoadStorage("safe"), ranking(1)) << "instead of " << content.size() << " bytes";
        safe.SaveStorage("safe", ranking(1));
        safe.SaveStorage("safe", ranking(1));
    }
    Storage->Write("plain", "cut off");
    EXPECT_THROW(plain.LoadStorage("plain"), FormatException);
    EXPECT_FALSE(plain.LoadStorage("plain"));
    EXPECT_EQ(Storage->Read("plain.damaged"), "cut off");
}

// Ten of a dungeon are too many: the best two stay, and the latest two of all.
TEST_F(SaveFiles, ARunThatLeavesTheRankingsTakesItsReplayAlong) {
    MasterTables tables;
    const auto setting = std::make_shared<GameSettingMasterDungeon>();
    setting->ScoreRankingMaxCount = setting->HistoryMaxCount = 2;
    setting->ProtectionMaxCount = 1;
    tables.GameSetting = {setting};
    tables.Dungeon = {{.Id = 1}, {.Id = 2, .DungeonType = DungeonType::TimeAttack}};
    const MasterRepository masters(std::move(tables));
    const DungeonReplayStorage replays(Storage, kKey);
    RankingStorage storage([&]() -> const MasterRepository& { return masters; }, Storage, kKey, replays);
    const auto start =
        DateTime::FromUtc(std::chrono::local_days(std::chrono::year(2019) / 3 / 4) + std::chrono::seconds(79689));
    const auto add = [&](int32_t dungeon, int day, int32_t score, bool isClear = false, int32_t seconds = 0) {
        const AdventureResult result{.DungeonMasterId = dungeon,
                                     .ResultType = isClear ? DungeonResultType::GameClear : DungeonResultType::GameOver,
                                     .ElapsedSeconds = seconds,
                                     .Score = score,
                                     .Date = start.AddSeconds(86400.0 * day)};
        replays.Save(result.ReplayDataFileNamePrefix(), {});
        storage.Add(result);
    };
    const auto scores = [&](int32_t dungeon) {
        std::vector<std::pair<int32_t, int32_t>> all;
        for (const auto& result : storage.GetRanking(dungeon)) all.push_back({result.Rank, result.Score});
        return all;
    };
    using Scores = std::vector<std::pair<int32_t, int32_t>>;
    add(1, 0, 100);
    EXPECT_TRUE(replays.Exists("20190304220809"));
    add(1, 1, 500);
    add(1, 2, 500);
    EXPECT_EQ(scores(1), (Scores{{1, 500}, {1, 500}, {2, 100}}));
    EXPECT_TRUE(storage.TrySetProtect(start, true));
    EXPECT_FALSE(storage.TrySetProtect(start.AddSeconds(86400), true));
    add(1, 3, 50);
    add(1, 4, 40);
    add(1, 5, 30);
    EXPECT_EQ(scores(1), (Scores{{1, 500}, {1, 500}, {2, 100}, {3, 50}, {4, 40}, {5, 30}}));
    add(1, 6, 20);
    EXPECT_EQ(scores(1), (Scores{{1, 500}, {1, 500}, {2, 100}, {3, 40}, {4, 30}, {5, 20}}));
    EXPECT_FALSE(replays.Exists("20190307220809"));

    add(2, 7, 900);
    add(2, 8, 1, true, 400);
    add(2, 9, 2, true, 300);
    EXPECT_EQ(scores(2), (Scores{{1, 2}, {2, 1}, {3, 900}}));
    RankingStorage again([&]() -> const MasterRepository& { return masters; }, Storage, kKey, replays);
    EXPECT_EQ(again.GetRanking(1), storage.GetRanking(1));
    EXPECT_EQ(again.GetProtectedItems().size(), 1u);
}

}  // namespace
}  // namespace pelmora
