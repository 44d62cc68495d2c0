// Every flow that writes, broken at each of its file operations in turn. Afterwards the player owns what they had
// before or what they would have had after, and a flow that did not take effect has said so.
// A new flow is a row of kFlows.
#include <sstream>

#include "base/difference.h"
#include "debug/debug_progress.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "faults/session.h"
#include "gamemodels/backup_model.h"
#include "gamemodels/home_model.h"
#include "masterdata/game_setting.h"
#include "savedata/sync_repository.h"

namespace pelmora {
namespace {

using Files = FaultyDisk::Content;
using Access = FaultyDisk::Access;
using Fault = FaultyDisk::Fault;

struct Flow {
    const char* Name;
    void (*Prepare)(Session&);       // changes the household; the game is started anew afterwards
    std::string Approach;            // a script that leads to the flow, without faults
    std::vector<std::string> Steps;  // scripts; each takes effect whole or not at all
};

// ── what a player owns

// Prepared results are older. Only a new result may be ranked without its replay, when that could not be written.
constexpr DateTime kLongAgo = DateTime::Earliest.AddSeconds(86400);

std::string Describe(const Item& item) {
    return Format("{0}+{1} ", item.ItemMasterId, item.Value);
}
std::string Describe(SyncResult progress, const std::optional<Ranking>& ranking) {
    std::string text = "baggage: ";  // without the ids, which are given anew whenever it comes home
    for (const auto& item : std::exchange(progress.BaggageItems, {}))
        text += (std::ranges::count(progress.EquippedItemIds, Id{item.Id}) ? "equipped " : "") + Describe(item);
    progress.EquippedItemIds.clear();
    for (auto& item : progress.StorehouseItems) item.Id = 0;
    progress.TotalDungeonPlayTimeSeconds = 0;  // taking a run up again takes time
    text += ToJson(progress);
    for (const auto all = ranking.value_or(Ranking()); const auto& dungeon : all.Items)
        for (const auto& row : dungeon.Items)
            text += Format("\nranked in {0}: {1} {2}", row.DungeonMasterId, row.Score, row.IsProtected() ? "kept" : "");
    return text;
}
std::string Possessions(Session& session) {
    auto& game = session.Game();
    auto& runs = session.Runs();
    auto text = Describe(game.Repository->ToSyncResult(), runs.RankingStorage.GetRanking());
    if (const auto record = runs.InterruptionManager.Read()) {
        const auto& run = *record->DungeonInterruptionData;
        text += Format("\nrun in {0}, floor {1}, turn {2}: ", run.DungeonId, run.FloorNumber, run.DungeonTurnCount);
        for (const auto& held : run.PlayerInterruptionData.Items) text += Describe(held.Item);
    }
    for (const auto& row : runs.RankingStorage.GetRanking(Session::kFirstDungeon))
        if (row.Date < kLongAgo && !runs.DungeonReplayStorage.Exists(row.ReplayDataFileNamePrefix()))
            text += "\na replay is lost";
    if (runs.DungeonResultManager.Exists()) text += "\na pending result";
    if (const auto file = session.Disk.Files.find("/CloudStorage/pelmora_savedata"); file != session.Disk.Files.end()) {
        const auto copy = game.BackupModel->Deserialize(file->second);
        text += "\ncopy: " + Describe(*copy.SyncResult, copy.Ranking);
    }
    return text + "\noptions: " + session.Disk.Files["/Cache/Option/config.dat"];
}

// Presses Start, goes on with the stored run, and closes what its end shows.
void TakeUp(Session& session) {
    session.Start();
    if (session.Shows("Go on from there?")) session.Play("tap positive");
    session.Play("wait 400");
    const auto& scene = session.Scene();
    for (int i = 0;
         i < 10 && scene.GroupNavigator.CurrentGroupKey() != "Home" && !scene.DialogManager.Dialogs().empty(); i++)
        session.Play("key Escape\n wait 200");
}

// After a start over these files, with the stored run taken up. A second start must find the same.
std::string Recover(const Files& files) {
    Session session(files);
    std::string found[2];
    for (auto& possessions : found) {
        TakeUp(session);
        possessions = Possessions(session);
        session.Play("kill");
    }
    return found[0] == found[1] ? found[0] : found[0] + "\nand then\n" + found[1];
}

// ── breaking a flow

enum class Trouble { OneError, LastingError, FullDisk, FailingFlush };
constexpr const char* kTroubleNames[] = {"one I/O error", "lasting I/O errors", "a full disk", "failing flushes"};

// What a trouble does to an access, once it has begun.
Fault FaultOf(Trouble trouble, Access access, bool isFirst) {
    switch (trouble) {
        case Trouble::OneError:
            return isFirst ? Fault::Before : Fault::None;
        case Trouble::LastingError:
            return Fault::Before;
        case Trouble::FullDisk:
            return access == Access::Write ? Fault::Before : Fault::None;
        default:
            return access == Access::Write || access == Access::Rename ? Fault::After : Fault::None;
    }
}

class BrokenFlow : public testing::TestWithParam<Flow> {
protected:
    void SetUp() override {
        Session home(Session::Household());
        home.Play("home\n restart\n wait-for Start");  // the gifts of the first day are taken
        if (GetParam().Prepare) GetParam().Prepare(home);
        _before = home.Disk.Files;
    }

    // Plays it without faults. Between two operations the files are what a kill there would leave.
    void Rehearse() {
        std::vector<Files> stages;
        {
            Session session(_before);
            session.Play(GetParam().Approach);
            stages.push_back(session.Disk.Files);
            session.Disk.Decide = [&](Access access, const std::string& path) {
                _operations.push_back({access, path, session.Disk.Files});
                return Fault::None;
            };
            for (const auto& step : GetParam().Steps) {
                session.Play(step);
                stages.push_back(session.Disk.Files);
            }
        }
        ASSERT_TRUE(stages.front() != stages.back()) << "The flow writes nothing.";
        for (const auto& files : stages) _sound.push_back(Outcome(files));
    }

    // The player reads the message, keeps the run and makes room. Both a kill at the message and playing on must end
    // well.
    void Break(size_t at, Trouble trouble) {
        Session session(_before);
        session.Play(GetParam().Approach);
        size_t count = 0;
        session.Disk.Decide = [&](Access access, const std::string&) {
            return count++ < at ? Fault::None : FaultOf(trouble, access, count == at + 1);
        };
        const bool isTold = PlayUntilTold(session);
        const auto killed = session.Disk.Files;
        session.Disk.Mend();
        if (isTold) GoOnFromTheMessage(session);
        session.Play("restart");
        const auto quit = session.Disk.Files;
        if (!isTold) EXPECT_EQ(Difference(_sound.back(), Outcome(killed)), "") << "The player was told nothing.";
        ExpectSound(killed);
        ExpectSound(quit);
    }

    bool PlayUntilTold(Session& session) {
        for (const auto& step : GetParam().Steps) {
            std::istringstream lines(step);
            for (std::string line; std::getline(lines, line);) {
                try {
                    session.Play(line);
                } catch (const drive::Failure& failure) {
                    session.Play("wait 60");
                    EXPECT_TRUE(session.ShowsIOError()) << failure.what();
                    return true;
                }
                if (session.ShowsIOError()) return true;
            }
        }
        return false;
    }

    static void GoOnFromTheMessage(Session& session) {
        session.Play("wait 30");
        for (int i = 0; i < 10 && !session.Scene().DialogManager.Dialogs().empty(); i++)
            session.Play("not-see \"Drop the unfinished run?\"\n key Escape\n wait 60");
        session.Play("wait 60");
        if (session.Scene().GroupNavigator.CurrentGroupKey() != "StartupTitle") return;
        TakeUp(session);
        EXPECT_NE(session.Scene().GroupNavigator.CurrentGroupKey(), "StartupTitle") << session.Player.State();
    }

    const std::string& Outcome(const Files& files) {
        const auto known = _outcomes.find(files);
        return known != _outcomes.end() ? known->second : _outcomes[files] = Recover(files);
    }
    void ExpectSound(const Files& files) {
        if (std::ranges::count(_sound, Outcome(files))) return;
        ADD_FAILURE() << "Against the start: " << Difference(_sound.front(), Outcome(files))
                      << "\nAgainst the end: " << Difference(_sound.back(), Outcome(files));
    }

    struct Operation {
        pelmora::FaultyDisk::Access Access;
        std::string Path;
        FaultyDisk::Content Files;  // just before it
    };
    Files _before;
    std::vector<Operation> _operations;
    std::vector<std::string> _sound;  // before the flow, and after each step
    std::map<Files, std::string> _outcomes;
};

TEST_P(BrokenFlow, LosesNothingAndPaysNothingTwice) {
    Rehearse();
    for (size_t at = 0; at < _operations.size() && !HasFailure(); at++) {
        const auto& [access, path, files] = _operations[at];
        SCOPED_TRACE(Format("operation {0}, on {1}", int32_t(at), path));
        ExpectSound(files);
        for (int trouble = 0; trouble < int(std::size(kTroubleNames)) && !HasFailure(); trouble++) {
            SCOPED_TRACE(kTroubleNames[trouble]);
            if (FaultOf(Trouble(trouble), access, true) != Fault::None) Break(at, Trouble(trouble));
        }
    }
}

// ── the flows

using Run = DungeonInterruptionData;

// A suspended run with the baggage, alone on its floor and standing on the stairs.
void Suspend(
    Session& session, int32_t floor, void (*change)(Run&) = [](Run&) {}, int32_t dungeon = Session::kFirstDungeon) {
    session.Play(Format("enter {0} 1 {1}\n wait 400", dungeon, floor));
    const PackedInterruptionDataStorage& file = session.Runs().InterruptionManager;
    auto record = file.Read().value();
    auto& run = *record.DungeonInterruptionData;
    run.PlayerInterruptionData.Loc = session.Player.Game().Run()->Floor().StairsLoc().ToInterruptionData();
    run.PlayerInterruptionData.Gold = 500;
    run.EnemyInterruptionDataArray.clear();
    change(run);
    file.Save(record);
}
template <int32_t floor, int32_t dungeon = Session::kFirstDungeon>
void OnTheStairs(Session& session) {
    Suspend(session, floor, [](Run&) {}, dungeon);
}
void Starving(Session& session) {
    Suspend(session, 3, [](Run& run) {
        run.PlayerInterruptionData.Hp = 1;
        run.PlayerInterruptionData.Satiety = 0;
        run.PlayerInterruptionData.ContinueCount = 99;
    });
}
void WithAWayHome(Session& session) {
    session.Play("baggage 610");
    Suspend(session, 3);
}
void InALostDungeon(Session& session) {
    Suspend(session, 3, [](Run& run) { run.DungeonId = 999; });
}
// The tutorial has left the baggage at home.
void OnALostFloorWithAFind(Session& session) {
    const auto change = [](Run& run) {
        run.FloorNumber = 999;
        run.PlayerInterruptionData.Items = {{.Item = {1, 100, 9}}};
    };
    Suspend(session, 2, change, Session::kTutorial);
}
void WithADamagedProgress(Session& session) {
    session.Play("gold 10\n gold 10");
    session.Disk.Files["/SyncResult/SyncResult.dat1"] = "cut off";
}
void Rank(Session& session, int32_t score, int32_t second) {
    const AdventureResult result{.DungeonMasterId = 2, .Score = score, .Date = DateTime::Earliest.AddSeconds(second)};
    session.Runs().RankingStorage.Add(result);
    session.Runs().DungeonReplayStorage.Save(result.ReplayDataFileNamePrefix(), {});
}
void WithFullRankings(Session& session) {
    const auto& setting = *session.Game().Masters()->DungeonSettingMaster();
    for (int32_t i = 0; i < setting.ScoreRankingMaxCount + setting.HistoryMaxCount; i++) Rank(session, 9000 - i, i);
    Starving(session);
}
// Of another time, with other gold and other rankings.
void WithACopy(Session& session) {
    Rank(session, 100, 1);
    auto& backups = *session.Game().BackupModel;
    session.Disk.Files["/CloudStorage/pelmora_savedata"] = backups.Serialize(backups.GetBackup());
    session.Runs().ClearScoreRankings();
    Rank(session, 200, 2);
    session.Game().ItemModel->AddGold(-1000);
}

// Taps each in turn, and waits for what it opens.
std::string Tap(std::initializer_list<const char*> names) {
    std::string script;
    for (const char* name : names) script += Format("tap \"{0}\"\n wait 60\n", name);
    return script;
}
const std::string kTitle = "wait-for Start\n wait 30\n", kHome = kTitle + Tap({"start"}) + "wait 120\n",
                  kRun = kTitle + Tap({"start", "positive"}) + "wait 400\n", kWait = "wait 900\n",
                  kStairs = kRun + Tap({"menu", "Look underfoot"}), kYes = "pad A\n wait 60\n";

// The dialogs of a run's end, one after the other.
const std::string kEnd = [] {
    std::string script = kWait;
    for (int i = 0; i < 6; i++) script += "key Escape\n wait 300\n";
    return script + "see \"Go Below\"";
}();

const Flow kFlows[] = {
    {"StartingARunWithBaggage", nullptr, kHome + Tap({"dungeon", "Old Cellar", "Next"}), {Tap({"ok"}) + kWait}},
    {"AFloorChange", OnTheStairs<1>, kStairs, {kYes + kWait}},
    {"AFloorGift", OnTheStairs<5>, kStairs, {kYes + kWait, kYes + kWait}},
    {"Suspending", OnTheStairs<1>, kRun + "key X\n wait 90\n" + Tap({"menu", "Take a break"}), {Tap({"OK"}) + kWait}},
    {"GivingUp", OnTheStairs<1>, kRun + Tap({"menu", "Give up", "OK"}), {Tap({"OK"}) + kEnd}},
    {"Falling", Starving, kRun, {"key X\n" + kEnd}},
    {"FallingIntoFullRankings", WithFullRankings, kRun, {"key X\n" + kEnd}},
    {"Escaping", WithAWayHome, kRun + "tap 96 1180\n wait 60\n" + Tap({"Takeaway"}), {Tap({"Read"}) + kEnd}},
    {"Clearing", OnTheStairs<10>, kStairs, {kYes + kEnd}},
    {"ClearingTheTutorial", OnTheStairs<3, Session::kTutorial>, kStairs, {kYes + kEnd}},
    {"ClearingATimeAttack", OnTheStairs<10, 10>, kStairs, {kYes + kEnd}},
    {"ClearingAPuzzle", OnTheStairs<10, 11>, kStairs, {kYes + kEnd}},
    {"DroppingARun", OnTheStairs<1>, kTitle + Tap({"Drop the run"}), {Tap({"positive"})}},
    {"RescuingARun", InALostDungeon, "", {kTitle + Tap({"start"}) + "see \"delivered home\""}},
    {"RescuingAFind", OnALostFloorWithAFind, "", {kTitle + Tap({"start"}) + "see \"delivered home\""}},
    {"RecoveringTheProgress", WithADamagedProgress, "", {kHome}},

    {"Buying", nullptr, kHome + Tap({"shop", "Rolling Pin", "purchase"}), {Tap({"positive"})}},
    {"BuyingAShelf", nullptr, kHome + Tap({"baggage", "Storehouse", "extension", "purchase"}), {Tap({"positive"})}},
    {"BuyingACharacter", nullptr, kHome + Tap({"character", "next", "unlock"}), {Tap({"positive"})}},
    {"Selling", nullptr, kHome + Tap({"baggage", "all", "sell", "OK"}), {Tap({"OK"})}},
    {"Moving", nullptr, kHome + Tap({"baggage", "all"}), {Tap({"move"})}},
    {"AFreeExpedition", nullptr, kHome + Tap({"expedition", "Pantry Run"}), {Tap({"decide"}) + kWait}},
    {"AnExpeditionForATicket",
     [](Session& session) { session.Play("clear 2 3"); },
     "home\n" + Tap({"expedition", "Mushroom Hunt"}),
     {Tap({"decide"}) + kWait}},
    {"TheFirstGifts",
     [](Session& session) { DebugProgress(session.Game()).DebugUnopenedAllGifts(); },
     kHome,
     {Tap({"close"}), Tap({"close"})}},
    {"AGalleryGift", [](Session& session) { session.Play("tame all"); }, kHome, {Tap({"close"})}},
    {"TheFairysBread",
     [](Session& session) { session.Game().ItemModel->ResetItems({}, {}, {}); },
     kHome,
     {Tap({"fairy"})}},
    {"ProtectingAResult", WithACopy, kHome + Tap({"memories", "Past Runs", "ago"}), {Tap({"protect"})}},

    {"Options", nullptr, kTitle + Tap({"Options", "Sound"}) + "key Down\n key Left 3", {Tap({"Close"})}},
    {"MakingACopy", WithACopy, kTitle + Tap({"Backup"}), {Tap({"Back up", "ok"}) + "see \"is backed up\""}},
    {"LoadingACopy", WithACopy, kTitle + Tap({"Backup"}), {Tap({"Load the backup", "ok"}) + "see \"is loaded\""}},
};
INSTANTIATE_TEST_SUITE_P(, BrokenFlow, testing::ValuesIn(kFlows), [](const auto& info) { return info.param.Name; });

void PrintTo(const Flow& flow, std::ostream* out) {
    *out << flow.Name;
}

}  // namespace
}  // namespace pelmora
