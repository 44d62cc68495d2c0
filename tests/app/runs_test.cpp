// Runs through the real pages, from the title or the home and back. PELMORA_SHOTS=DIR saves pictures.
#include "app/run_session.h"
#include "app/shell/document_dialog.h"
#include "app/shell/replay_check.h"
#include "base/serializer.h"
#include "debug/debug_progress.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/dungeon_dialogs.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "engine/device.h"
#include "gamemodels/character_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/option_model.h"
#include "masterdata/gift.h"
#include "savedata/player_act_type.h"
#include "storage/musics.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_page.h"

namespace pelmora {
namespace {

using Names = RunSession::Names;
constexpr int32_t kCellar = 2, kTimeAttack = 10, kPuzzle = 11;
constexpr int32_t kSword = 100, kEscapeScroll = RunSession::kEscapeScroll, kRedrawCrystal = 1404, kRefillCrystal = 1407;

const std::string kGift = "OneTimeGiftItemDialog", kSalvaged = "DungeonSalvagedItemDialog",
                  kLaps = "AdventureResultLapRecordDialog", kReport = "AdventureResultDetailDialog",
                  kRanking = "AdventureResultSelectionDialog", kStars = "AchievementAnimationDialog",
                  kQuestion = "CommonDialog", kSure = "DangerDialog";

TEST(FirstStart, LeadsOverLanguageOpeningAndTutorialToTheHome) {
    RunSession game({}, "ask");
    game.Player.SetIsWatched(true);
    game.Start();
    game.Play("tap English\n wait 5\n tap Confirm");
    // Reads on through scenes and advice.
    const auto readUntil = [&](const std::function<bool()>& condition) {
        game.WaitUntil([&] {
            if (game.IsDramaPlaying())
                game.Play("key X\n wait 10");
            else if (!game.TopDialog().empty())
                game.Play("key Escape\n wait 10");
            return condition();
        });
    };
    game.WaitUntil([&] { return game.IsDramaPlaying(); });
    game.Player.Wait(200);
    game.Look("opening");
    EXPECT_FALSE(game.Runs().HasStoredRun() || game.Runs().IsOpeningRead());

    // Closed under them, the scene and the first lesson come again.
    const auto comeBack = [&] {
        game.Play("restart");
        game.Start();
        game.Tap("positive");
    };
    readUntil([&] { return game.IsDramaPlaying() && game.Runs().HasStoredRun(); });
    comeBack();
    game.WaitUntil([&] { return game.IsDramaPlaying(); });
    readUntil([&] { return game.TopDialog() == "DungeonTipsDialog"; });
    comeBack();
    game.WaitUntil([&] { return game.IsAsked() || !game.TopDialog().empty(); });
    EXPECT_EQ(game.TopDialog(), "DungeonTipsDialog");

    for (const int32_t floor : {1, 2, 3}) {
        readUntil([&] { return game.IsAsked(); });
        EXPECT_TRUE(game.Run()->Dungeon().IsTutorial() && game.Runs().IsOpeningRead());
        EXPECT_EQ(game.Run()->Dungeon().FloorNumber, floor);
        game.TakeStairs();
    }
    readUntil([&] { return game.Group() == "Home"; });
    EXPECT_TRUE(game.Runs().IsTutorialCleared());

    game.Play("restart");
    game.Start();
    EXPECT_EQ(game.Group(), "Home");
}

TEST(Credits, TheMusicComesBackThoughTheMenuIsClosedAtOnce) {
    RunSession game;
    game.Play("home\n tap options\n wait 30\n tap Credits\n wait 90");
    const auto music = [&] { return GetCurrentBgm(*game.Scene().GroupNavigator.CurrentPage()); };
    EXPECT_EQ(music(), GetPlayList(Musics::BgmTitle));
    game.Play("key Escape\n wait 15\n key Escape\n wait 25");
    EXPECT_EQ(game.TopDialog(), "");
    game.Player.Wait(60);
    EXPECT_EQ(music(), GetPlayList(Musics::BgmHome));
}

TEST(Credits, TheMusicComesBackThoughTheyAreClosedWhileItFades) {
    RunSession game;
    game.Play("home\n tap options\n wait 30\n tap Credits\n wait 10\n key Escape\n wait 5");
    for (game.Player.Wait(5); game.TopDialog() == "CreditTitleDialog";) game.Play("key Escape");
    game.Player.Wait(120);
    EXPECT_EQ(GetCurrentBgm(*game.Scene().GroupNavigator.CurrentPage()), GetPlayList(Musics::BgmHome));
}

TEST(Credits, ADragStopsTheRollAndLeavesTheHeadingWhole) {
    RunSession game;
    game.Play("home\n tap options\n wait 30\n tap Credits\n wait 60\n drag 360 900 360 700 5\n wait 120");
    const auto& dialog = game.Scene().DialogManager.Dialogs()[0]->Object();
    EXPECT_EQ(dialog.FindDeep("heading")->GetComponent<engine::CanvasGroup>()->Alpha, 1);
}

TEST(Credits, InARunTheyCloseThemselvesOrWithTheirToken) {
    RunSession game;
    game.Enter(kCellar);
    CancellationTokenSource cut;
    const auto cancelled = PlayCredit(cut.Token(), *game.Run());
    game.Player.Wait(60);
    EXPECT_EQ(game.TopDialog(), "CreditTitleDialog");
    EXPECT_FALSE(engine::TouchableObject(game.Player.Game().Engine(), "close"));
    cut.Cancel();
    game.Player.Wait(2);
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
    EXPECT_EQ(game.TopDialog(), "");

    const auto rolled = PlayCredit({}, *game.Run());
    game.Play("not-see \"Special Thanks\"\n wait-for \"Special Thanks\" 6000");
    game.WaitUntil([&] { return rolled.IsCompleted(); });
    EXPECT_EQ(rolled.Status(), TaskStatus::Completed);
    EXPECT_EQ(game.TopDialog(), "");
}

// ── the end of a run

TEST(RunEnd, EachKindShowsItsDialogsAndBringsHomeWhatItShould) {
    const struct {
        int32_t dungeon, floor;
        void (RunSession::*end)();
        Names dialogs;
        std::string event;
        size_t baggage;  // of two swords, one of them equipped
        bool isGoldKept;
    } kCases[] = {
        {kCellar,
         10,
         &RunSession::TakeStairs,
         {kGift, kSalvaged, kReport, kRanking, kStars},
         "FinishDungeon 2",
         2,
         true},
        {kCellar, 1, &RunSession::Escape, {kSalvaged, kReport, kRanking}, "GameOverDungeon 2", 2, true},
        {kCellar,
         1,
         &RunSession::Starve,
         {kQuestion, kSure, kSalvaged, kReport, kRanking},
         "GameOverDungeon 2",
         1,
         false},
        {kCellar, 1, &RunSession::GiveUp, {}, "GameOverDungeon 2", 0, false},
        // These allow no items: the baggage waits at home.
        {kTimeAttack,
         10,
         &RunSession::TakeStairs,
         {kGift, kLaps, kReport, kRanking, kGift, kStars},
         "FinishDungeon 10",
         2,
         true},
        {kTimeAttack, 1, &RunSession::Starve, {kLaps, kReport, kRanking}, "GameOverDungeon 10", 2, false},
        {kPuzzle, 10, &RunSession::TakeStairs, {kGift, kStars}, "ClearPuzzleDungeon 10", 2, false},
        {kPuzzle, 1, &RunSession::Starve, {kQuestion}, "GameOverDungeon 11", 2, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE("case " + std::to_string(&c - kCases));
        RunSession game;
        const Log log;
        game.Enter(c.dungeon, c.floor);
        game.Run()->Player().Gold = 7;  // gifts hold round sums only
        (game.*c.end)();
        EXPECT_EQ(game.CloseAll(), c.dialogs);
        EXPECT_EQ(game.Group(), "Home");
        EXPECT_TRUE(log.Has(c.event)) << log.Text.str();
        EXPECT_EQ(game.Items().BaggageItems().Count(), c.baggage);
        EXPECT_EQ(game.Items().EquippedWeapon().has_value(), c.baggage > 0);
        EXPECT_EQ(game.Items().Gold().Item() % 10, c.isGoldKept ? 7 : 0);
        EXPECT_EQ(game.Runs().GetTotalPlayCount(c.dungeon), 1);
        EXPECT_FALSE(game.Runs().HasStoredRun());
    }
}

// No item of the tables is a partial escape, so the escape scroll's row is edited.
TEST(RunEnd, APartialEscapeBringsHomeOnlyWhatIsWorn) {
    using enum ItemCategoryType;
    const std::pair<SkillEscapeDungeonType, std::vector<ItemCategoryType>> kCases[] = {
        {SkillEscapeDungeonType::OnlyEquipments, {Weapon, Shield, Accessory}},
        {SkillEscapeDungeonType::OnlyWeaponAndShield, {Weapon, Shield}}};
    for (const auto& [type, kept] : kCases) {
        RunSession game;
        const_cast<ItemMaster*>(game.Game().Masters()->GetItem(kEscapeScroll))->Skill->Values = {int32_t(type)};
        std::vector<Item> baggage;
        for (const auto category : {Weapon, Shield, Accessory, Weapon, Food})
            baggage.push_back({int32_t(baggage.size()) + 1, game.FirstOf(category)});
        game.Items().ResetItems({}, baggage, {1, 2, 3});
        game.Enter(kCellar);
        game.Escape();
        EXPECT_EQ(game.CloseAll("escape-" + std::to_string(int32_t(type))), (Names{kSalvaged, kReport, kRanking}));
        std::vector<ItemCategoryType> atHome;
        for (const auto& item : game.Items().BaggageItems().Items()) atHome.push_back(item.ItemMaster()->Type);
        EXPECT_EQ(atHome, kept);
        EXPECT_EQ(game.Items().EquippedItems().size(), kept.size());
    }
}

TEST(RunEnd, GoingBackFromTheHomeDoesNotStartTheRunAgain) {
    RunSession game;
    game.Enter(kCellar);
    game.GiveUp();
    game.CloseAll();
    game.Player.Wait(120);
    game.Scene().GroupNavigator.NavigateAsync("").FireAndForget();  // what a page that fails falls back on
    game.Player.Wait(300);
    EXPECT_EQ(game.Group(), "StartupTitle");
    EXPECT_FALSE(game.Runs().HasStoredRun());
}

TEST(RunEnd, ItsReportNamesTheTrapThatEndedIt) {
    RunSession game;
    game.Enter(kCellar);
    const auto& trap = game.Game().Masters()->Traps().front();
    auto& player = game.Run()->Player();
    player.DamageHp(player.Hp(), {CauseType::Trap, trap.Id}, {}, game.Run()->Random());
    game.Do({PlayerActType::Stepping, Dir::S});
    for (game.Idle(); game.TopDialog() != kReport; game.Idle()) {
        game.Decline();
        game.Player.Wait(30);
    }
    EXPECT_TRUE(game.Shows(trap.Name)) << game.Player.State();
}

TEST(Title, HidesTheWallpaperAroundTheCanvasWhileItIsShown) {
    RunSession game;
    const auto& wallpaper = game.Scene().Engine().Device().Wallpaper;
    EXPECT_FALSE(wallpaper);
    game.Enter(kCellar);
    EXPECT_TRUE(wallpaper);
    for (int i = 0; i < 2; i++) {  // the second title takes the place of the first, as after a change of language
        game.Scene().GroupNavigator.NavigateAsync("StartupTitle").FireAndForget();
        game.Player.Wait(300);
        EXPECT_FALSE(wallpaper);
    }
}

TEST(RunEnd, TheTutorialLeavesAFullBaggageAlone) {
    RunSession game;
    game.Enter(Session::kTutorial, 3);
    EXPECT_TRUE(game.Run()->Player().Items().empty());
    game.Play("kill");
    game.Start();
    game.Tap("positive");
    game.WaitUntil([&] { return game.IsAsked(); });
    game.Give(kSword, 9);
    game.TakeStairs();
    game.Idle();
    EXPECT_EQ(game.TopDialog(), kSalvaged);
    game.Tap("close");
    game.Idle();
    EXPECT_EQ(game.CloseAll(), (Names{kReport}));
    EXPECT_EQ(game.Items().BaggageItems().Count(), 2u);
    EXPECT_EQ(game.Items().EquippedWeapon().value().Value, 2);
    EXPECT_EQ(game.Items().StorehouseItems().Items().back().Value, 9);
}

// A pending result of the time attack, as a kill during the clear sequence leaves it.
FaultyDisk::Content ClearedTimeAttack(int32_t seconds) {
    RunSession game;
    game.Runs().DungeonResultManager.Save({.Version = kRecordVersion,
                                           .DungeonId = kTimeAttack,
                                           .FloorNumber = 10,
                                           .ElapsedTime = seconds,
                                           .PlayerCharacterMasterId = 1,
                                           .PlayerInterruptionData = PlayerInterruptionData()});
    return game.Disk.Files;
}

TEST(RunEnd, TheLastFloorsGiftSurvivesAKillAndTheTargetTimeItselfWins) {
    for (const int32_t seconds : {900, 901}) {
        RunSession game(ClearedTimeAttack(seconds));
        game.Start();
        game.WaitUntil([&] { return game.Group() == "Dungeon"; });
        EXPECT_EQ(std::ranges::count(game.CloseAll(seconds == 900 ? "pending" : ""), kGift), seconds == 900 ? 2 : 1);
        EXPECT_EQ(game.Runs().IsAchievedTimeAttack(), seconds == 900);
        EXPECT_FALSE(game.Runs().GetDungeonReward(1, kTimeAttack, 10));
    }
}

TEST(RunEnd, IsPaidOnceWhereverItWasCutOff) {
    using enum FaultyDisk::Access;
    const std::pair<FaultyDisk::Access, std::string> kFaults[] = {
        {Write, "receipt.dat"},     {Write, "-replaydata.dat"},     {Write, "ranking.dat"},
        {Write, "SyncResult.dat1"}, {Rename, "resulting_data.dat"}, {Rename, "receipt.dat"}};
    for (const auto& [access, file] : kFaults) {
        SCOPED_TRACE(file);
        RunSession game;
        game.Enter(kCellar);
        game.Run()->Player().Gold = 700;
        game.Run()->Execute({PlayerActType::UseOwnItem, Dir::S, game.Give(kEscapeScroll)->Id});
        game.Disk.Decide = [&, access = access, file = file](FaultyDisk::Access asked, const std::string& path) {
            const bool isOver =
                game.Disk.Files.contains("/Cache/resulting_data.dat") || game.Runs().GetTotalPlayCount(kCellar);
            return isOver && asked == access && path.ends_with(file) ? FaultyDisk::Fault::Before
                                                                     : FaultyDisk::Fault::None;
        };
        for (game.Idle(); game.TopDialog() == kSalvaged; game.Idle()) game.Tap("close");
        EXPECT_TRUE(game.ShowsIOError());
        const bool isReplayLost = file == "-replaydata.dat";
        if (isReplayLost) game.CloseAll();
        game.Disk.Mend();
        game.Play("calendar 1\n kill");
        game.Start();
        game.Player.Wait(60);
        game.CloseAll();

        EXPECT_EQ(game.Items().Gold().Item(), 5700);
        EXPECT_EQ(game.Items().BaggageItems().Count(), 2u);
        const auto ranking = game.Runs().RankingStorage.GetRanking(kCellar);
        ASSERT_EQ(ranking.size(), 1u);
        EXPECT_EQ(ValidateReplayDataFile(ranking[0], game.Runs()).Ok, !isReplayLost);
        EXPECT_EQ(std::ranges::count_if(game.Disk.Files, [](auto& f) { return f.first.ends_with("replaydata.dat"); }),
                  !isReplayLost);

        // What the first result has left behind doesn't keep the next one from being paid.
        game.Enter(kCellar);
        game.Run()->Player().Gold = 30;
        game.Escape();
        game.CloseAll();
        EXPECT_EQ(game.Items().Gold().Item(), 5730);
    }
}

// ── gifts, expeditions and replays

// Closing the window must not be a way to take a blow back, nor must ending a game that is in the background.
TEST(Continue, NothingIsTakenBackByClosingTheGame) {
    const std::pair<const char*, std::function<void(RunSession&)>> kMoments[] = {
        {"between turns", [](RunSession&) {}},
        {"in a menu", [](RunSession& game) { game.Tap("menu"); }},
        {"in the middle of a blow",
         [](RunSession& game) {
             game.Run()->Execute({PlayerActType::Attack, Dir::S});
             game.Player.Wait(3);
         }},
        {"between two floors", [](RunSession& game) {
             game.TakeStairs();
             EXPECT_EQ(game.Run()->State(), GameState::NextFloorTransition);
         }}};
    for (const auto& [moment, prepare] : kMoments)
        for (const bool isInBackground : {false, true}) {
            SCOPED_TRACE(moment + std::string(isInBackground ? ", in the background" : ""));
            RunSession game;
            game.Enter(kCellar);
            for (int i = 0; i < 3; i++) game.Do({PlayerActType::Stepping, Dir::S});  // such turns are not stored
            const int32_t turn = game.Run()->Dungeon().DungeonTurnCount;
            prepare(game);
            const bool isBlow = game.Run()->State() == GameState::Act;
            const bool isLeaving = game.Run()->State() == GameState::NextFloorTransition;
            game.Player.Game().Engine().Device().SetPaused(isInBackground);
            game.Play(isInBackground ? "kill" : "restart");
            game.Start();
            game.Tap("positive");
            game.WaitUntil([&] { return game.IsAsked(); });
            EXPECT_EQ(game.Run()->Dungeon().DungeonTurnCount, turn + isBlow);
            EXPECT_EQ(game.Run()->Dungeon().FloorNumber, 1 + isLeaving);
        }
}

TEST(Continue, TimeStandsStillInTheBackgroundAlsoUnderALesson) {
    constexpr int32_t timeAttack = 10, whirlySoda = 506;
    RunSession game;
    game.Enter(timeAttack);
    game.Play("advice on");
    game.Do({PlayerActType::UseOwnItem, Dir::S, game.Give(whirlySoda)->Id});
    EXPECT_EQ(game.TopDialog(), "DungeonTipsDialog");
    const int32_t seconds = game.Run()->PlayTimer.ElapsedSeconds();
    for (const bool isPaused : {true, false}) game.Player.Game().Engine().Device().SetPaused(isPaused);
    EXPECT_EQ(game.Run()->PlayTimer.ElapsedSeconds(), seconds);
}

TEST(Continue, ALessonComesAgainWhenTheGameWasClosedUnderIt) {
    RunSession game;
    game.Play("advice on");
    game.Player.Enter(kCellar, 1, 1);
    const auto putAway = [&] {
        game.WaitUntil([&] { return game.IsAsked() || game.TopDialog() == "DungeonTipsDialog"; });
        if (!game.IsAsked()) game.Play("wait 60\n pad A\n wait 30");
        return game.IsAsked();
    };
    const auto pickUp = [&](ItemCategoryType type) {
        auto& run = *game.Run();
        const Dir way = *std::ranges::find_if(Dirs::All, [&](Dir dir) {
            const Loc next = run.Player().Loc().Forward(dir);
            return run.Floor().CanAdvance(run.Player().Loc(), next, false) && !FindEnemy(next, run);
        });
        DropItemToFloor(game.FirstOf(type), 0, run.Player().Loc().Forward(way), run);
        run.Execute({PlayerActType::Move, way});
        game.Player.Wait(70);  // it opens when the step has been seen
        return game.TopDialog();
    };
    while (!putAway()) continue;  // what the dungeon itself has to tell
    EXPECT_EQ(pickUp(ItemCategoryType::Shield), "DungeonTipsDialog");
    game.Play("restart");
    game.Start();
    game.Tap("positive");
    while (!putAway()) continue;
    EXPECT_EQ(pickUp(ItemCategoryType::Weapon), "DungeonTipsDialog");
    while (!putAway()) continue;
    EXPECT_EQ(pickUp(ItemCategoryType::Shield), "");
}

TEST(Opening, LeadsHomeWhoeverHasClearedTheTutorial) {
    RunSession game;
    const int32_t hero = game.Game().Masters()->Characters().at(1).Id;
    game.Game().CharacterModel->SetLatestSelectedCharacterId(hero);
    game.Show(DungeonGroupModel::CreateModelForOpening(game.Game()));
    game.WaitUntil([&] { return game.Group() == "Home"; });
    EXPECT_EQ(game.Game().CharacterModel->LatestSelectedCharacterId(), hero);
}

// Somebody who never saw the home is not sent there by a broken file.
TEST(Title, LeadsANewPlayerWhoseRunIsUnreadableBackToTheTutorial) {
    RunSession game({});
    game.Runs().SetOpeningRead();
    game.Enter(Session::kTutorial);
    auto files = game.Disk.Files;
    for (auto& [path, content] : files)
        if (path.ends_with("interruptiondata.dat")) content = "no run";
    RunSession next(files);
    next.Start();
    next.Tap("close");
    next.WaitUntil([&] { return next.IsAsked(); });
    EXPECT_TRUE(next.Run()->Dungeon().IsTutorial());
}

TEST(Continue, TheFloorTransitionStaysAboveTheKeys) {
    RunSession session;
    session.Enter(kCellar);
    session.Play("kill\n wait-for Start 900\n tap start\n wait 40\n tap positive");
    const auto isAttackOnTop = [&] {
        return engine::TouchableObject(session.Player.Game().Engine(), "attack") != nullptr;
    };
    session.WaitUntil([&] { return session.Run() && session.Run()->HasFloor(); });
    session.Player.Wait(15);
    EXPECT_FALSE(isAttackOnTop());
    session.WaitUntil([&] { return session.IsAsked(); });
    EXPECT_TRUE(isAttackOnTop());
}

// The question stands above the keys: whoever walks on, or rests on the stairs, answers nothing.
TEST(Stairs, TakeNoTapThatWasMeantForAnotherStep) {
    for (const std::string key : {"SE", "step"}) {
        RunSession game;
        game.Enter(kCellar);
        game.Run()->Player().UpdateLoc(game.Run()->Floor().StairsLoc().Forward(Dir::NW));
        const auto areaOf = [&](const std::string& name) {
            return engine::TouchableObject(game.Scene().Engine(), name)->Rect()->WorldRect();
        };
        const auto step = areaOf("SE").Center(), upperHalf = areaOf(key).Center() + Vec2{0, areaOf(key).h / 4};
        game.Player.Touch(step, step, 2);
        for (int taps = 0; taps < 6; taps++) {
            game.Player.Wait(30);
            game.Player.Touch(upperHalf, upperHalf, 2);
        }
        EXPECT_EQ(game.TopDialog(), kQuestion) << key;
    }
}

TEST(EnemyHouse, KeepsItsMusicOverABreakAndLosesItAtTheStairs) {
    RunSession game;
    game.Enter(kCellar);
    const auto music = [&] { return GetCurrentBgm(*game.Run()); };
    const auto usual = music();
    const Loc loc = game.Run()->Player().Loc();
    auto& room = *game.Run()->Floor().FindRoom(loc);
    room.IsEnemyHouse = true;
    room.IsEntered = false;
    OnRoomEntered(room, *game.Run());
    for (const char* name : {"menu", "Take a break", "OK"}) game.Tap(name);
    game.Start();
    game.Tap("positive");
    game.WaitUntil([&] { return game.IsAsked(); });
    EXPECT_EQ(music(), GetPlayList(Musics::BgmEnemyHouse));
    game.TakeStairs();
    game.WaitUntil([&] { return game.IsAsked() && game.Run()->Dungeon().FloorNumber == 2; });
    EXPECT_EQ(music(), usual);
}

TEST(AutoSprint, IsRememberedAndEndsNoRunWhenItCannotBe) {
    RunSession game;
    game.Enter(kCellar);
    const auto change = [&] {
        game.Run()->KeyPad().AiDashModeChanged.OnNext();
        game.Player.Wait(30);
    };
    change();
    game.Disk.Break(FaultyDisk::Access::Write);
    change();
    EXPECT_TRUE(game.IsAsked() && game.TopDialog().empty());
    game.Disk.Mend();
    game.Play("kill\n wait 60");
    EXPECT_FALSE(game.Game().OptionModel->DefaultIsAutoDash);
}

TEST(Guide, ListsEveryBindingOfKeysAndGamePad) {
    RunSession session;
    session.Play("home\n tap options\n wait 40\n tap \"How to play\"\n wait 40");
    const auto& guide =
        dynamic_cast<DocumentDialogModel&>(*session.Scene().DialogManager.Dialogs().back()->DataContext());
    for (const auto& binding : GamePad::Bindings()) {
        if (std::holds_alternative<GamePad::DPadButtonType>(binding.Button)) continue;
        std::string keys, pad;
        for (const auto control : binding.Controls)
            if (control >= engine::kFirstPadControl)
                pad = NameOf(control);
            else if (control != engine::Control::None)
                keys += (keys.empty() ? "" : ", ") + std::string(NameOf(control));
        EXPECT_TRUE(std::ranges::any_of(guide.ContentModels,
                                        [&](const auto& model) {
                                            const auto* row =
                                                dynamic_cast<const DocumentItemTableRowContentModel*>(model.get());
                                            return row && row->Cells[1].starts_with(keys) && row->Cells[2] == pad;
                                        }))
            << binding.Name << ": " << keys << " and " << pad;
    }
}

TEST(DungeonGift, IsGivenAtItsFloorsStairsOnce) {
    RunSession game;
    for (const auto& dialogs : {Names{kGift}, Names{}}) {
        game.Enter(kCellar, 5);
        EXPECT_EQ(game.Runs().GetDungeonReward(1, kCellar, 5) != nullptr, !dialogs.empty());
        const auto owned = [&] {
            return std::pair(game.Items().StorehouseItems().Count(), game.Items().Gold().Item());
        };
        const auto before = owned();
        game.TakeStairs();
        EXPECT_EQ(game.CloseAll(), dialogs);
        EXPECT_EQ(owned() != before, !dialogs.empty());
        EXPECT_EQ(game.Run()->Dungeon().FloorNumber, 6);
        game.GiveUp();
        game.CloseAll();
    }
}

TEST(Expedition, IsPresentedWithItsRewardsAndLeadsHome) {
    RunSession game;
    const auto result = game.Game().ExpeditionModel->ExecExpedition(game.Game().Masters()->Expeditions().at(0), 2);
    game.Show(std::make_shared<DungeonGroupModel>(game.Game(), result.value()));
    game.Player.Wait(290);
    game.Look("expedition");
    for (const bool isPaused : {true, false}) game.Player.Game().Engine().Device().SetPaused(isPaused);
    EXPECT_EQ(game.TopDialog(), "");  // in the background it has not played on
    EXPECT_EQ(game.CloseAll("expedition"), Names{"ExpeditionResultDialog"});
    EXPECT_EQ(game.Group(), "Home");
    EXPECT_EQ(game.Items().BaggageItems().Count(), 2u);
    EXPECT_FALSE(game.Runs().HasStoredRun());
}

TEST(StoredReplay, PlaysToTheSameEndFromReportHomeAndTextAndGivesNothing) {
    RunSession game;
    game.Items().ResetItems({}, {{1, kSword, 99}, {2, game.FirstOf(ItemCategoryType::Shield), 99}}, {1, 2});
    game.Enter(kCellar, 10);
    game.WalkToStairs();
    const int32_t turns = game.Run()->Dungeon().DungeonTurnCount;
    for (game.Idle(); game.TopDialog() != kReport; game.Idle()) game.Tap("close");
    DebugProgress(game.Game()).DebugUnopenedDungeonRewards();
    const auto files = game.Disk.Files;

    const auto watch = [&](bool endsWithReport) {
        int32_t reached = 0;
        bool hasReport = false;
        game.WaitUntil([&] { return game.Run() && game.Run()->HasFloor() && game.Run()->IsReplaying(); });
        game.WaitUntil([&] {
            if (game.Run()) reached = game.Run()->Dungeon().DungeonTurnCount;
            hasReport |= game.TopDialog() == "AdventureResultDetailReplayDialog";
            return game.Group() != "Dungeon" || game.TopDialog() == kReport;
        });
        EXPECT_EQ(reached, turns);
        EXPECT_EQ(hasReport, endsWithReport);
        EXPECT_TRUE(game.Runs().GetDungeonReward(1, kCellar, 10));
    };
    game.Tap("replay");
    watch(true);
    EXPECT_TRUE(game.Disk.Files == files);
    EXPECT_EQ(game.CloseAll(), (Names{kReport, kRanking, kStars}));

    const auto result = game.Runs().RankingStorage.GetRanking(kCellar).at(0);
    const auto text = ToJson(game.Runs().DungeonReplayStorage.Read(result.ReplayDataFileNamePrefix()).value());
    for (const auto& request : {DungeonGroupModelParameter(result), DungeonGroupModelParameter(text)}) {
        game.Player.Wait(120);
        game.Show(std::make_shared<DungeonGroupModel>(game.Game(), request));
        watch(request.AdventureResult.has_value());
        EXPECT_EQ(game.Group(), "Home");
    }
    EXPECT_EQ(game.Runs().GetTotalPlayCount(kCellar), 1);
}

TEST(Replay, OfTheTutorialCanOnlyBeWatchedAtItsEnd) {
    RunSession game;
    game.Enter(Session::kTutorial, 2);
    game.WalkToStairs();
    game.Idle();
    game.WalkToStairs();
    game.Idle();
    ASSERT_EQ(game.TopDialog(), kSalvaged);
    game.Tap("close");
    game.Idle();
    EXPECT_FALSE(game.Shows("Keep"));  // no ranking holds the run
    game.Tap("replay");
    game.WaitUntil([&] { return game.TopDialog() == "AdventureResultDetailReplayDialog"; });
    EXPECT_FALSE(game.Run()->KeyPad().IsItemGuided);  // nobody can press it
    game.WaitUntil([&] { return game.TopDialog() == kReport; });
    EXPECT_EQ(game.CloseAll(), (Names{kReport}));
    for (const auto& [path, content] : game.Disk.Files) EXPECT_FALSE(path.ends_with("replaydata.dat")) << path;
}

TEST(StoredReplay, TheCheckSaysWhyItCannotBeWatched) {
    using Texts = TermDefinition::Common;
    RunSession game;
    game.Enter(kCellar);
    game.Escape();
    game.CloseAll();
    const auto& runs = game.Runs();
    const auto result = game.Runs().RankingStorage.GetRanking(kCellar).at(0);
    const auto prefix = result.ReplayDataFileNamePrefix();
    const auto sound = runs.DungeonReplayStorage.Read(prefix).value();
    const auto whyNot = [&] {
        const auto check = ValidateReplayDataFile(result, runs);
        EXPECT_EQ(check.Ok, check.ErrorMessage.empty());
        return check.ErrorMessage;
    };
    EXPECT_EQ(whyNot(), "");
    game.Disk.Break(FaultyDisk::Access::Read);
    EXPECT_EQ(whyNot(), Texts::IOErrorMessage());
    game.Disk.Mend();
    void (*const kDamages[])(DungeonReplayData&) = {
        [](DungeonReplayData& r) { r.HistoryData->Version--; }, [](DungeonReplayData& r) { r.HistoryData->Version++; },
        [](DungeonReplayData& r) { r.HistoryData->ActHistoryData = {0xFF00}; },
        [](DungeonReplayData& r) { r.InterruptionData.reset(); },
        [](DungeonReplayData& r) { r.InterruptionData->DungeonId = 999; }};
    for (const auto damage : kDamages) {
        auto replay = sound;
        damage(replay);
        runs.DungeonReplayStorage.Save(prefix, replay);
        EXPECT_EQ(whyNot(), Texts::CannotReplayDueToApplicationOldErrorMessage());
    }
    game.Disk.Files.at("/Cache/" + prefix + "-replaydata.dat").resize(20);
    EXPECT_EQ(whyNot(), Texts::CannotReplayDueToApplicationOldErrorMessage());
    runs.DungeonReplayStorage.Delete(prefix);
    EXPECT_EQ(whyNot(), Texts::ReplayDataNotFoundErrorMessage());
}

TEST(StoredReplay, ThatLeadsElsewhereTodayIsToldToBeOfAnotherVersion) {
    RunSession game;
    game.Items().ResetItems({}, {{1, kSword, 99}, {2, game.FirstOf(ItemCategoryType::Shield), 99}}, {1, 2});
    game.Enter(kCellar, 10);
    game.WalkToStairs();
    game.CloseAll();
    const auto result = game.Runs().RankingStorage.GetRanking(kCellar).at(0);
    const auto prefix = result.ReplayDataFileNamePrefix();
    auto replay = ReplayBuffer::From(game.Runs().DungeonReplayStorage.Read(prefix)).value();
    const auto whatIsShown = [&] {
        game.Show(std::make_shared<DungeonGroupModel>(game.Game(), DungeonGroupModelParameter(result)));
        return game.CloseAll();
    };
    EXPECT_EQ(std::ranges::count(whatIsShown(), kQuestion), 0);
    replay.Records.pop_back();  // the step onto the stairs
    game.Runs().DungeonReplayStorage.Save(prefix, replay.ToDungeonReplayData());
    EXPECT_EQ(std::ranges::count(whatIsShown(), kQuestion), 1);
}

// ── the dialogs about items

TEST(TargetCrystals, AskForTheirTargetAndAConfirmationAndThenWork) {
    for (const std::string language : {"ja", "en", "zht"}) {
        RunSession game(Session::Household(), language);
        game.Enter(kCellar);
        const auto& player = game.Run()->Player();
        const BonusAbility bonus{1, Ability{AbilityType(1000), 110}};
        const auto sword = game.Give(kSword + 1, 0, bonus), wand = game.Give(game.FirstOf(ItemCategoryType::Wand), 3);
        for (const auto& [id, target] : {std::pair(kRedrawCrystal, sword), std::pair(kRefillCrystal, wand)}) {
            const auto crystal = game.Give(id);
            game.Run()->Dialogs->DungeonItemSelectionReplay(game.Run()->Player(), crystal, nullptr).FireAndForget();
            game.Player.Wait(120);
            game.Look("replay-crystal");
            game.Play("wait 60\n tap 96 1030\n wait 30");
            game.Look("crystals");
            game.Tap(crystal->Master().Name);
            game.Tap("use");
            game.Idle();
            game.Look("target-" + std::to_string(id));
            game.Tap(target->Master().Name);
            game.Look("confirm-" + std::to_string(id));
            game.Play("pad A\n wait 30\n pad B\n wait 30");  // A means nothing here, and B leads back to the list
            ASSERT_EQ(game.TopDialog(), "DungeonTargetItemSelectionDialog");
            game.Tap(target->Master().Name);
            game.Tap("shuffle");
            game.Idle();
            EXPECT_TRUE(game.IsAsked() && player.Crystals().empty());
        }
        EXPECT_NE(sword->BonusAbility, bonus);
        EXPECT_GT(wand->Value(), 3);
    }
}

TEST(FullBaggage, IsScrolledByButtonsShownWholeInAReplayAndListedAtTheEnd) {
    for (const std::string language : {"ja", "en", "zht"}) {
        RunSession game(Session::Household(), language);
        // The largest baggage there is, with the longest names.
        std::vector<const ItemMaster*> longest;
        for (const auto& item : game.Game().Masters()->Items())
            if (item.Type <= ItemCategoryType::Wand && item.Id != kEscapeScroll) longest.push_back(&item);
        std::ranges::stable_sort(longest, std::greater(), [](const ItemMaster* item) { return item->Name.size(); });
        std::vector<Item> baggage{{.Id = 1, .ItemMasterId = kSword, .Value = 12, .IsCursed = true}};
        for (int32_t id = 2; id < 24; id++) baggage.push_back({id, longest[id - 2]->Id, 12});
        baggage.push_back({24, kEscapeScroll});
        game.Items().ResetItems({}, baggage, {1});
        game.Enter(kCellar, 1, 3);

        const auto first = game.Game().Masters()->GetItem(kSword)->Name;
        const auto last = game.Game().Masters()->GetItem(kEscapeScroll)->Name;
        const auto canPress = [&](const std::string& name) {
            return game.Scene().LowerPanel().FindDeep(name)->GetComponent<engine::Selectable>()->IsInteractable();
        };
        game.Play("tap 96 1180\n wait 30");
        game.Look("baggage");
        EXPECT_TRUE(!canPress("top") && canPress("bottom") && !game.Shows(last));
        game.Tap("bottom");
        game.Tap("top");
        EXPECT_TRUE(game.Shows(first));
        game.Tap("bottom");
        game.Tap(last);
        game.Look("operation");
        game.Tap("close");
        EXPECT_TRUE(canPress("top") && !canPress("bottom"));  // it is where it was left
        game.Play("pad Down\n wait 5\n pad Up\n wait 30");
        EXPECT_FALSE(game.Shows(first));  // the pad's cursor is among the rows in sight
        game.Tap("bottom");
        game.Tap(last);
        game.Tap("use");
        game.Idle();

        ASSERT_EQ(game.TopDialog(), kSalvaged);
        EXPECT_TRUE(game.Shows(TermDefinition::DungeonPage::RemoveEquipmentStateOfCursedItems()));
        game.Look("salvaged");
        game.Tap("close");
        game.Tap("replay");
        for (const char* moment : {"replay-start", "replay-use"}) {
            game.WaitUntil([&] { return game.TopDialog() == "DungeonItemSelectionReplayDialog"; });
            game.Player.Wait(120);
            game.Look(moment);
            EXPECT_TRUE(game.Shows(first) && game.Shows(last));
            game.WaitUntil([&] { return game.TopDialog().empty(); });
        }
    }
}

}  // namespace
}  // namespace pelmora
