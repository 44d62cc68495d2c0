// Files that are damaged, forged or cannot be read, as the player meets them.
#include <sys/wait.h>

#include <fstream>

#include "app/shell/startup_navigator.h"
#include "debug/debug_progress.h"
#include "engine/device.h"
#include "faults/session.h"
#include "gamemodels/backup_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/home_model.h"
#include "gamemodels/option_model.h"
#include "savedata/sync_repository.h"
#include "savedata/sync_result_storage.h"

namespace pelmora {
namespace {

using Access = FaultyDisk::Access;
const std::string kProgress = "/SyncResult/SyncResult.dat1", kRun = "/adventure-interruptiondata.dat",
                  kResult = "/Cache/resulting_data.dat", kRankings = "/Cache/ranking.dat",
                  kOptions = "/Cache/Option/config.dat", kCopy = "/CloudStorage/pelmora_savedata";

int32_t Gold(Session& session) {
    return session.Game().ItemModel->Gold().Item();
}
// The file holds 5,020 gold and its backup 5,010.
FaultyDisk::Content SavedTwice() {
    Session session(Session::Household());
    session.Play("wait-for Start");
    for (int i = 0; i < 2; i++) session.Game().ItemModel->AddGold(10);
    return session.Disk.Files;
}
FaultyDisk::Content Suspended() {
    Session session(Session::Household());
    session.Play("enter 2\n wait 400");
    return session.Disk.Files;
}

TEST(UnreadableProgress, IsToldLeftAloneAndReadAtTheNextStart) {
    const auto files = SavedTwice();
    Session session(files);
    session.Disk.Break(Access::Read, kProgress);
    session.Play("wait 60");
    EXPECT_TRUE(session.ShowsIOError());
    EXPECT_EQ(Gold(session), 5010);
    session.Play("tap Close");
    session.Start();
    EXPECT_TRUE(session.ShowsIOError());
    session.Play("restart\n wait 60\n tap Close");
    EXPECT_TRUE(session.Disk.Files == files);

    session.Disk.Mend();
    session.Start();
    EXPECT_EQ(Gold(session), 5020);
    EXPECT_TRUE(session.Game().IsLoaded());
}

TEST(DamagedProgress, ComesBackFromItsBackupForGoodEvenOnAFullDisk) {
    auto files = SavedTwice();
    files[kProgress] = "cut off";
    for (const bool isFull : {false, true}) {
        Session session(files);
        if (isFull) session.Disk.Break(Access::Write, ".dat1");  // the worst: there is room for all other files
        for (int start = 0; start < 2; start++) {
            session.Play("wait-for Start");
            EXPECT_EQ(Gold(session), 5010) << isFull << start;
            if (isFull) EXPECT_ANY_THROW(session.Game().SaveSyncResult());
            session.Play("kill");
        }
        session.Disk.Mend();
        session.Play("wait-for Start\n restart\n wait-for Start");
        EXPECT_EQ(Gold(session), 5010);
        EXPECT_EQ(session.Disk.Files[kProgress + ".damaged"], "cut off");
    }
}

TEST(DamagedProgress, IsToldWithoutASoundWhereEffectsAreMuted) {
    Session session(SavedTwice());
    session.Play("wait-for Start");
    session.Game().OptionModel->SeVolume = 0;
    session.Game().OptionModel->SaveClientConfig();
    for (auto& [file, content] : session.Disk.Files)
        if (file.starts_with(kProgress)) content = "cut off";
    session.Play("kill\n wait 60");
    EXPECT_TRUE(session.Shows("Your progress couldn't be read."));
    EXPECT_EQ(session.Scene().AudioPlayer.Engine.Volume(AudioCategories::SoundEffect), 0);
}

TEST(UnreadableRun, IsToldAndStaysForTheNextStart) {
    Session session(Suspended());
    session.Play("wait-for Start");
    const auto player = session.Runs().InterruptionManager.Read()->DungeonInterruptionData->PlayerInterruptionData;
    for (const auto& file : {kRun, kResult}) {
        if (file == kResult)
            session.Runs().DungeonResultManager.Save({.Version = kRecordVersion, .PlayerInterruptionData = player});
        const auto files = session.Disk.Files;
        session.Disk.Break(Access::Read, file);
        session.Start();
        EXPECT_TRUE(session.ShowsIOError()) << file;
        EXPECT_TRUE(session.Disk.Files == files) << file;
        session.Play("tap Close\n wait 40");
    }
}

TEST(UnwritableRun, IsToldWithoutAnOfferToDropIt) {
    Session session(Suspended());
    session.Start();
    session.Play("tap positive\n wait 400");
    const auto files = session.Disk.Files;
    session.Disk.Break(Access::Write, kRun);
    session.Play("key X\n wait 90\n tap menu\n wait 30\n tap \"Take a break\"\n wait 30\n tap OK\n wait 60");
    EXPECT_TRUE(session.ShowsIOError());
    session.Play("tap \"To the title\"\n wait-for Start");
    EXPECT_TRUE(session.Disk.Files == files);
    session.Start();
    EXPECT_TRUE(session.Shows("Go on from there?"));
}

TEST(DamagedResultOrRankings, LeaveTheSuspendedRunToGoOn) {
    for (const std::string& file : {kResult, kRankings}) {
        auto files = Suspended();
        files[file] = "cut off";
        Session session(files);
        session.Start();
        session.Play("see \"Go on from there?\"\n tap positive\n wait 400");
        EXPECT_TRUE(session.Player.Game().Run());
        EXPECT_EQ(session.Disk.Files[file + ".damaged"], "cut off");
    }
}

TEST(RunThatCannotGoOn, SendsItsItemsHome) {
    const auto files = Suspended();
    using Run = DungeonInterruptionData;
    for (const auto change : std::initializer_list<void (*)(Run&)>{
             [](Run& run) { run.DungeonId = 999; }, [](Run& run) { run.PlayerCharacterMasterId = 999; },
             [](Run& run) { run.FloorNumber = 999; }, [](Run& run) { run.GameLogicRandomState.resize(15); }}) {
        Session session(files);
        session.Play("wait-for Start");
        const PackedInterruptionDataStorage& file = session.Runs().InterruptionManager;
        auto record = *file.Read();
        change(*record.DungeonInterruptionData);
        file.Save(record);
        session.Start();
        session.Play("see \"Your things were delivered home.\"\n kill\n wait-for Start");
        EXPECT_EQ(session.Game().ItemModel->BaggageItems().Count(), 2u);
        EXPECT_FALSE(session.Runs().HasStoredRun());
    }
}

TEST(RunThatCannotGoOn, SendsItsFindsToTheStorehouseWhenTheBaggageWaitsAtHome) {
    for (const int32_t dungeon : {Session::kTutorial, 999}) {
        Session session(Session::Household());
        session.Play("enter 1 1 2\n wait 400");
        const PackedInterruptionDataStorage& file = session.Runs().InterruptionManager;
        auto record = *file.Read();
        auto& run = *record.DungeonInterruptionData;
        run.DungeonId = dungeon;
        run.FloorNumber = 999;
        run.PlayerInterruptionData.Items = {{.Item = {1, 100, 9}}};
        file.Save(record);
        session.Play("kill");
        session.Start();
        const auto& items = *session.Game().ItemModel;
        EXPECT_EQ(items.BaggageItems().Count(), 2u);
        EXPECT_EQ(items.StorehouseItems().Items().back().Value, 9);
    }
}

TEST(ForgedRun, IsRefusedWhenItsNumbersWouldOverflow) {
    Session session(Suspended());
    session.Play("wait-for Start");
    const PackedInterruptionDataStorage& file = session.Runs().InterruptionManager;
    const auto good = *file.Read();
    const auto isAccepted = [&](auto change) {
        auto record = good;
        change(*record.DungeonInterruptionData, record.DungeonInterruptionData->PlayerInterruptionData);
        file.Save(record);
        return session.Runs().ValidateSuspendedRun() == ValidateResultType::Success;
    };
    EXPECT_TRUE(isAccepted([](auto& run, auto& player) {
        run.FloorGenerationRandomSeed = INT32_MIN;
        run.EnemyAchievements = {INT32_MIN + 1};
        player.Gold = ItemModel::MaximumGoldValue;
        player.StatusData = {0, 3, 1 << 30, 0, 65535};
    }));
    EXPECT_FALSE(isAccepted([](auto& run, auto&) { run.ItemIdCounter = INT32_MAX; }));
    EXPECT_FALSE(isAccepted([](auto& run, auto&) { run.EnemyCrystalDropCountdownCounter = INT32_MAX; }));
    EXPECT_FALSE(isAccepted([](auto& run, auto&) { run.DungeonTurnCount = INT32_MIN; }));
    EXPECT_FALSE(isAccepted([](auto&, auto& player) { player.Power = 100'000'000; }));
    EXPECT_FALSE(isAccepted([](auto&, auto& player) { player.Items[0].Item.Value = -100'000'000; }));
    EXPECT_FALSE(isAccepted([](auto&, auto& player) { player.StatusData = {0, 3, 1, INT32_MAX, 5}; }));
}

TEST(ForgedProgress, GivesWayToItsBackupAndIsNoCopy) {
    const auto files = SavedTwice();
    for (const auto forge : std::initializer_list<void (*)(SyncResult&)>{
             [](SyncResult& progress) { progress.GalleryAchievements.push_back(nullptr); },
             [](SyncResult& progress) { progress.DungeonRecords[0].TotalPlayCount = INT32_MAX; },
             [](SyncResult& progress) { progress.BaggageItems[0].Id = INT32_MAX; }}) {
        Session session(files);
        session.Play("wait-for Start");
        auto copy = session.Game().BackupModel->GetBackup();
        forge(*copy.SyncResult);
        EXPECT_THROW(session.Game().BackupModel->Deserialize(session.Game().BackupModel->Serialize(copy)),
                     FormatException);
        session.Game().SyncResultStorage->Save(*copy.SyncResult);
        session.Play("kill\n wait-for Start");
        EXPECT_EQ(Gold(session), 5020);
    }
}

TEST(Copy, ThatCannotBeReadIsNotTakenForNone) {
    Session session(Session::Household());
    session.Disk.Files[kCopy] = "precious";
    session.Disk.Break(Access::Read, kCopy);
    session.Play("wait-for Start");
    for (const std::string row : {"Back up", "Load the backup"}) {
        if (!session.Shows(row)) session.Play("tap Backup\n wait 40");
        session.Play("tap \"" + row + "\"\n wait 60");
        EXPECT_TRUE(session.ShowsIOError()) << row;
        session.Play("pad A\n wait 40");
    }
    EXPECT_EQ(session.Disk.Files[kCopy], "precious");
}

TEST(Copy, LeavesADamagedReplayOut) {
    Session session(Session::Household());
    session.Play("wait-for Start");
    for (int hour = 0; hour < 2; hour++) {
        const AdventureResult result{.DungeonMasterId = 2, .Date = DateTime::Earliest.AddSeconds(hour * 3600)};
        session.Runs().RankingStorage.Add(result);
        session.Runs().DungeonReplayStorage.Save(result.ReplayDataFileNamePrefix(), {});
    }
    session.Disk.Files.at("/Cache/19000101000000-replaydata.dat") = "cut off";
    const auto copy = session.Game().BackupModel->GetBackup();
    ASSERT_EQ(copy.ReplayData.size(), 1u);
    EXPECT_EQ(copy.ReplayData[0].FileNamePrefix, "19000101010000");
}

TEST(Options, ThatCannotBeReadOrWrittenAreToldAndTheTitleOpens) {
    for (const auto access : {Access::Read, Access::Write}) {
        Session session(access == Access::Read ? Session::Household() : FaultyDisk::Content());
        const auto files = session.Disk.Files;
        session.Disk.Break(access, kOptions);
        session.Play("wait 60");
        EXPECT_TRUE(session.ShowsIOError());
        session.Play("tap Close\n wait-for Start");
        if (access == Access::Read) session.Game().OptionModel->SaveClientConfig();
        EXPECT_TRUE(session.Disk.Files == files);
    }
}

TEST(Consent, ThatIsDamagedWasNotGiven) {
    Session session({{"/Cache/Gdpr/gdpr.dat", "{\"agr"}});
    EXPECT_FALSE(session.Game().OptionModel->GetGdprAgreed());
    session.Game().OptionModel->SetGdprAgreed();
    EXPECT_TRUE(session.Game().OptionModel->GetGdprAgreed());
}

TEST(WrappedError, IsToldByItsCause) {
    Session session;
    session.Play("wait-for Start");
    auto& navigator = session.Scene().GroupNavigator;
    navigator.Add(PageGroupItem::Item<StartupNavigator>("Broken", []() -> std::shared_ptr<StartupGroupModel> {
        throw std::system_error(make_error_code(std::errc::no_space_on_device));
    }));
    navigator.NavigateAsync("Broken").FireAndForget();
    session.Play("wait 120");
    EXPECT_TRUE(session.ShowsIOError());
    session.Play("tap close\n wait 120");
    session.Start();
    EXPECT_EQ(navigator.CurrentGroupKey(), "Dungeon");  // the title is alive again
}

TEST(DebugDeleteAllStorage, RemovesTheGamesOwnFilesForGood) {
    const FaultyDisk::Content others = {{"/letters/a.dat", "a"}, {"/notes.dat", "b"}};
    Session session(Suspended());
    session.Disk.Files.insert(others.begin(), others.end());
    session.Disk.Files[kCopy] = session.Disk.Files[kRun + ".damaged"] = "old";
    session.Play("wait-for Start");
    GetDataBagValue<SocialController>(session.Scene())->DebugReportAllAchievements().Result();
    ASSERT_TRUE(session.Disk.Files.contains("/Cache/games-service.dat"));
    DebugProgress(session.Game()).DebugDeleteAllStorage();
    session.Game().OptionModel->SaveClientConfig();
    session.Scene().Engine().Device().Quit();
    EXPECT_TRUE(session.Disk.Files == others);
}

TEST(Calendar, GoesOnWhileNoTickPasses) {
    Session session(Session::Household());
    session.Play("wait-for Start");
    auto& game = session.Game();
    const auto& expedition = game.Masters()->Expeditions().front();
    game.HomeModel->OpenDailyGift(game.HomeModel->TryGetDailyGift()->DateTime);
    game.ExpeditionModel->ExecExpedition(expedition, game.ExpeditionModel->GetExpeditionCount(expedition));
    const auto yesterday = *game.BackupModel->GetBackup().SavedDate;
    EXPECT_FALSE(game.HomeModel->TryGetDailyGift());
    EXPECT_EQ(game.ExpeditionModel->GetExpeditionCount(expedition), 0);

    session.Play("calendar 24");
    EXPECT_TRUE(game.HomeModel->TryGetDailyGift());
    EXPECT_GT(game.ExpeditionModel->GetExpeditionCount(expedition), 0);
    EXPECT_EQ(*game.BackupModel->GetBackup().SavedDate - yesterday, TimeSpan::FromSeconds(86400));
}

// ── the programs themselves

// Without a display, so that no message waits for a click. Gives the exit code and all that was said.
std::pair<int, std::string> RunProgram(const std::string& dataHome, const std::string& command) {
    const auto line =
        "env -u DISPLAY -u WAYLAND_DISPLAY -u SDL_VIDEODRIVER LC_ALL=C ALSOFT_DRIVERS=null XDG_DATA_HOME=" + dataHome +
        " timeout 60 " + command + " 2>&1 </dev/null";
    FILE* run = popen(line.c_str(), "r");
    std::string said;
    for (char part[512]; std::fgets(part, sizeof part, run);) said += part;
    return {WEXITSTATUS(pclose(run)), said};
}

TEST(SecondCopyOfTheGame, SaysSoAndEndsWithoutWriting) {
    const TemporaryFolder home;
    const auto data = home.Path + "/pelmora", drive = BINARY_DIR "/bin/drive --data " + data;
    {
        const FolderLock first(data);
        for (const std::string& program : {std::string(BINARY_DIR "/bin/pelmora"), drive}) {
            const auto [code, said] = RunProgram(home.Path, program);
            EXPECT_EQ(code, 1);
            EXPECT_NE(said.find("another copy of the game"), said.npos) << said;
        }
        EXPECT_TRUE(std::filesystem::is_empty(data));
    }
    EXPECT_EQ(RunProgram(home.Path, drive).first, 0);
}

TEST(Progress, LiesInTheHomeFolderWhereverTheGameIsStarted) {
    const TemporaryFolder home;
    const auto data = home.Path + "/.local/share/pelmora";
    const FolderLock first(data);
    const auto [code, said] = RunProgram("relative HOME=" + home.Path, BINARY_DIR "/bin/pelmora");
    EXPECT_NE(said.find("another copy of the game"), said.npos) << said;
}

TEST(DamagedTables, EndTheProgramWithAFailure) {
    const TemporaryFolder folder;
    namespace fs = std::filesystem;
    const fs::path tree = folder.Path;
    fs::create_directories(tree / "bin");
    fs::create_directories(tree / "share/pelmora");
    fs::copy(BINARY_DIR "/bin/pelmora", tree / "bin");
    fs::create_symlink(fs::absolute(SOURCE_DIR "/content/views"), tree / "share/pelmora/views");
    fs::copy(BINARY_DIR "/assets/AssetBundles", tree / "share/pelmora/AssetBundles", fs::copy_options::recursive);
    LocalFolderStorage bundles(tree / "share/pelmora/AssetBundles/Linux");
    auto bundle = bundles.Read("pelmora");
    bundles.Write("pelmora", bundle.replace(bundle.find("en/EnemyMaster") + 100, 100, 100, '\xC1'));
    const auto [code, said] = RunProgram(folder.Path, tree / "bin/pelmora");
    EXPECT_EQ(code, 1);
    EXPECT_NE(said.find("Pelmora has to stop."), said.npos) << said;
    EXPECT_EQ(said.find("No screen"), said.npos) << said;
}

}  // namespace
}  // namespace pelmora
