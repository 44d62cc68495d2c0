// Long stretches of the game through the real pages, with help and dramas on. Pages, dialogs and dramas are tapped;
// the sensible player gives the commands of a run.
#include <set>

#include "app/run_session.h"
#include "balance/sensible_player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/occupants.h"
#include "gamemodels/gallery_model.h"
#include "masterdata/shop.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "progress.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

constexpr int32_t kTries = 8;  // in one dungeon

struct Playthrough : RunSession {
    Playthrough(FaultyDisk::Content files, const std::string& language) : RunSession(std::move(files), language) {
        Player.SetIsWatched(true);
    }
    ~Playthrough() { EXPECT_EQ(_log.Errors(), ""); }

    const MasterRepository& Masters() { return *Game().Masters(); }
    bool CanTap(const std::string& name) { return engine::TouchableObject(Scene().Engine(), name); }

    // Reads dramas, agrees to questions, closes dialogs and plays the run, until the condition holds. Throws after a
    // minute in which there was nothing to do and no turn passed.
    void PlayUntil(const std::function<bool()>& condition) {
        for (int idleTicks = 0; !condition(); idleTicks++) {
            if (idleTicks == 60 * kTicksPerSecond) throw std::runtime_error("nothing goes on: " + Player.State());
            if (IsDramaPlaying()) {
                ReadDrama();
            } else if (!TopDialog().empty()) {
                if (!Answer(condition)) continue;
            } else if (IsAsked()) {
                Command();
            } else {
                const int32_t turn = Turn();
                Player.Wait(1);
                if (Turn() == turn) continue;
            }
            idleTicks = 0;
        }
    }
    void PlayUntilDialog(const std::string& name) {
        PlayUntil([&] { return TopDialog() == name && !IsDramaPlaying(); });
        Player.Wait(30);
    }
    // Until the hub has shown nothing else for a second.
    void PlayUntilHome() {
        PlayUntil([&, quietTicks = 0]() mutable {
            quietTicks = Group() == "Home" && TopDialog().empty() && !IsDramaPlaying() ? quietTicks + 1 : 0;
            return quietTicks == kTicksPerSecond;
        });
    }
    // Taps a button of the hub and reads the help that comes with its dialog or page.
    void Open(const std::string& button, const std::string& dialog) {
        Tap(button);
        Player.Wait(60);
        PlayUntilDialog(dialog);
    }
    // Taps the row of the top dialog's list that shows this text, after scrolling down to it.
    void Choose(const std::string& text) {
        const auto middle = Scene().Engine().Canvas().Rect()->WorldRect().Center();
        for (int drags = 0; drags < 20 && !Shows(text); drags++) {
            Player.Touch(middle, middle + engine::Vec2{0, 150}, 30);
            Player.Wait(60);
        }
        Player.Tap(text);
        Player.Wait(30);
    }

    // From the hub into the run.
    void SetOut(const DungeonMaster& dungeon) {
        Open("dungeon", "DungeonSelectionDialog");
        Choose(dungeon.DungeonName);
        Tap("decide");
        PlayUntilDialog("DungeonConfirmationDialog");
        Tap("ok");
        _player = {};
        PlayUntil([&] { return Group() == "Dungeon"; });
    }
    // From the report of a run. The replay of a clear stops at the last boss's death, so there the turns differ.
    void WatchReplay() {
        const auto end = [&] {
            const auto& dungeon = Run()->Dungeon();
            const bool hasBoss = dungeon.IsBossRush() || dungeon.Master.BossFloor;
            return std::array<int32_t, 3>{dungeon.FloorNumber, Run()->Player().Exp(),
                                          hasBoss ? 0 : dungeon.DungeonTurnCount};
        };
        const auto played = end();
        Tap("replay");
        PlayUntil([&] { return Run() && Run()->IsReplaying(); });
        PlayUntilDialog("AdventureResultDetailReplayDialog");
        EXPECT_EQ(end(), played);
    }
    // Each run is watched afterwards, and a lost one is tried again.
    void Clear(const DungeonMaster& dungeon) {
        for (int32_t tries = 0; !IsCleared(dungeon); tries++) {
            if (tries == kTries) throw std::runtime_error(dungeon.DungeonName + " is not cleared");
            PackStrongGear();
            SetOut(dungeon);
            PlayUntilDialog("AdventureResultDetailDialog");
            WatchReplay();
            PlayUntilHome();
        }
    }
    bool IsCleared(const DungeonMaster& dungeon) {
        const auto* record = Game().Repository->DungeonRecords.TryGetItem(dungeon.Id);
        return record && record->AchievedCount > 0;
    }

    // The only thing that a player could not do. The rows are edited, so that no change of the balance matters.
    void PackStrongGear() {
        using enum ItemCategoryType;
        std::vector<Item> baggage{{1, FirstOf(Weapon)}, {2, FirstOf(Shield)}};
        for (const auto& gear : baggage) const_cast<ItemMaster*>(Masters().GetItem(gear.ItemMasterId))->Strength = 60;
        const auto add = [&](int32_t masterId, int32_t count) {
            while (count--) baggage.push_back({int32_t(baggage.size()) + 1, masterId});
        };
        const auto withSkill = [&](SkillType skill) {
            return std::ranges::find(Masters().Items(), skill, &ItemMaster::SkillId)->Id;
        };
        add(FirstOf(Food), 4);
        add(withSkill(SkillType::Revive), 4);
        add(withSkill(SkillType::EnemyCaptureSuccessPromise), Game().GalleryModel->GetTamedCount() == 0 ? 3 : 0);
        Items().ResetItems({}, baggage, {1, 2});
    }

    std::multiset<std::string> SeenDialogs;

private:
    int32_t Turn() { return Run() && Run()->HasFloor() ? Run()->Dungeon().DungeonTurnCount : 0; }
    std::string Place() {
        if (!Run() || !Run()->HasFloor()) return Group();
        return Format("{0:D2}-{1:D2}", Run()->Dungeon().Master.Id, Run()->Dungeon().FloorNumber.Value());
    }
    void Picture(const std::string& name) { Look(Format("way-{0:D3}-{1}-{2}", ++_pictures, Place(), name)); }

    void ReadDrama() {
        const auto middle = Scene().Engine().Canvas().Rect()->WorldRect().Center();
        for (int taps = 0; IsDramaPlaying(); taps++) {
            if (taps == 60) throw std::runtime_error("the drama has no end: " + Player.State());
            Player.Wait(150);
            taps == 3 ? Picture("drama") : ExpectNoCutText("a drama at " + Place());
            CanTap("Choice") ? Tap("Choice") : Player.Touch(middle, middle, 1);
        }
    }

    // Whether the tap has closed the top dialog or opened another.
    bool Answer(const std::function<bool()>& isWanted) {
        const engine::Handle dialog = *Scene().DialogManager.CurrentDialog();
        Player.Wait(30);
        if (!dialog || &*dialog != Scene().DialogManager.CurrentDialog() || IsDramaPlaying() || isWanted())
            return false;
        const auto name = dialog->Name;
        if (std::exchange(_seenDialog, dialog).Get() != dialog.Get()) {
            SeenDialogs.insert(name);
            SeenDialogs.count(name) == 1 ? Picture(name) : ExpectNoCutText(name);
        }
        const Names buttons{"positive", "confirm", "read", "first-floor", "close"};
        const auto button = std::ranges::find_if(buttons, [&](const auto& name) { return CanTap(name); });
        if (button != buttons.end()) Tap(*button);
        return !dialog || dialog.Get() != Scene().DialogManager.CurrentDialog();
    }

    void Command() {
        auto& run = *Run();
        if (run.Dungeon().FloorTurnCount > 5000) throw std::runtime_error("the player finds no way on");
        auto command = _player.Choose(run);
        // The sensible player tames nobody, so the first blow at a monster becomes a thrown treat.
        const auto treat = run.Player().FindItem(SkillType::EnemyCaptureSuccessPromise);
        const auto* enemy = FindEnemy(run.Player().Loc().Forward(command.Dir), run);
        if (command.Type == PlayerActType::Attack && treat && enemy && !run.IsTamedEnemy(*enemy) &&
            run.Dungeon().Master.CanCaptureEnemy == true && !enemy->IsStatus(StatusType::EnemyCaptureSuccessPromise))
            command = {PlayerActType::ThrowOwnItem, command.Dir, treat->Id};
        run.Execute(command);
        Player.Wait(1);
    }

    const Log _log;
    balance::SensiblePlayer _player;  // one for each run
    int32_t _pictures = 0;
    engine::Handle<DialogBase> _seenDialog;
};

void GoOnAnExpedition(Playthrough& game) {
    const auto owned = [&items = game.Items()] {
        return int64_t(items.StorehouseItems().Count()) + items.Gold().Item() + items.Medal().Item();
    };
    const auto before = owned();
    game.Open("expedition", "ExpeditionSelectionDialog");
    game.Choose(game.Masters().Expeditions().at(0).Name);
    game.Tap("decide");
    game.PlayUntilHome();
    EXPECT_EQ(game.SeenDialogs.count("ExpeditionResultDialog"), 1u);
    EXPECT_GT(owned(), before);
}

void SellTheBaggageAndShop(Playthrough& game) {
    game.Open("baggage", "HomeItemSelectionDialog");
    for (const auto* button : {"all", "sell", "ok"}) game.Tap(button);
    game.PlayUntilHome();

    const auto& goods = *game.Masters().Shops().at(0);
    const int32_t gold = game.Items().Gold().Item();
    game.Open("shop", "ShopDialog");
    game.Choose(goods.Item.ItemMaster()->Name);
    game.Tap("purchase");
    game.PlayUntilHome();
    EXPECT_EQ(game.Items().Gold().Item(), gold - goods.GetPrice()->Value());
    ASSERT_EQ(game.Items().BaggageItems().Count(), 1u);
    EXPECT_EQ(game.Items().BaggageItems().Items()[0].ItemMasterId, goods.Item.ItemMasterId);
}

TEST(WholeWay, LeadsFromTheLanguageQuestionToTheTrophy) {
    Playthrough game({}, "ask");
    game.Start();
    game.Play("tap English\n wait 5\n tap Confirm");
    game.PlayUntilHome();
    ASSERT_TRUE(game.Runs().IsOpeningRead() && game.Runs().IsTutorialCleared());
    game.Look("way-home");

    for (const auto& dungeon : game.Masters().Dungeons()) {
        if (!dungeon.IsNormal() || !dungeon.CanBringItem) continue;
        EXPECT_FALSE(game.SeenDialogs.contains("ImageDialog")) << "the trophy came before " << dungeon.DungeonName;
        game.Clear(dungeon);
        if (dungeon.Id != game.kFirstDungeon) continue;
        SellTheBaggageAndShop(game);
        GoOnAnExpedition(game);
    }
    EXPECT_EQ(game.SeenDialogs.count("ImageDialog"), 1u);
    game.Look("way-trophy");

    EXPECT_GT(game.Game().GalleryModel->GetTamedCount(), 0);
    game.Open("ranch", "");
    ASSERT_EQ(game.Group(), "Ranch");
    game.Look("way-ranch");
    game.Tap("return");
    game.PlayUntilHome();

    game.Open("trophy", "CreditTitleDialog");
    game.Player.Wait(300);
    game.Look("way-credits");
    game.WaitUntil([&] { return game.IsDramaPlaying(); });
    game.PlayUntilHome();

    game.Play("restart");
    game.Start();
    game.PlayUntilHome();
    EXPECT_EQ(game.SeenDialogs.count("ImageDialog"), 1u);
    game.Tap("trophy");
    EXPECT_TRUE(game.IsDramaPlaying());
}

TEST(BossRush, EndsAfterItsLastBossWithItsGiftAndIsReplayed) {
    Playthrough game(Session::Household(), "ja");
    const auto& dungeons = game.Masters().Dungeons();
    const auto& rush = *std::ranges::find_if(dungeons, &DungeonMaster::IsBossRush);
    for (const auto& dungeon : dungeons)
        if (dungeon.IsNormal() && dungeon.CanBringItem) drive::ClearDungeon(game.Game(), dungeon.Id);
    game.Player.GoHome();
    ASSERT_TRUE(game.Runs().GetDungeonReward(1, rush.Id, rush.FloorCount));
    game.Clear(rush);
    EXPECT_FALSE(game.Runs().GetDungeonReward(1, rush.Id, rush.FloorCount));
    EXPECT_EQ(game.Runs().RankingStorage.GetRanking(rush.Id).at(0).CompletedFloorNumber, rush.FloorCount);
    EXPECT_TRUE(game.SeenDialogs.contains("AchievementAnimationDialog"));
}

TEST(TimeAttack, IsReplayedToTheSameEndWithItsLaps) {
    Playthrough game(Session::Household(), "zht");
    const auto& dungeons = game.Masters().Dungeons();
    const auto& race = *std::ranges::find_if(dungeons, &DungeonMaster::IsTimeAttack);
    drive::ClearDungeon(game.Game(),
                        dynamic_cast<const UnlockConditionDungeon&>(*race.UnlockCondition).DungeonMasterId);
    game.Player.GoHome();
    // It allows no gear, so a run may be lost. Each is watched, won or lost.
    for (int32_t tries = 1; tries <= kTries && !game.IsCleared(race); tries++) {
        game.SetOut(race);
        game.PlayUntilDialog("AdventureResultDetailDialog");
        game.WatchReplay();
        game.Look("time-attack-replay");
        game.PlayUntilHome();
        EXPECT_EQ(game.SeenDialogs.count("AdventureResultLapRecordReplayDialog"), size_t(tries));
        EXPECT_EQ(game.Runs().GetTotalPlayCount(race.Id), tries);
    }
}

}  // namespace
}  // namespace pelmora
