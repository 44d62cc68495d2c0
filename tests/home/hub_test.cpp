// The arrival sequence and the flow behind each of the hub's buttons.
#include "home/hub.h"

#include <future>
#include <thread>

#include "app/dungeonpage/dungeon_group_model.h"
#include "app/home/home_navigator.h"
#include "app/shell/change_music.h"
#include "app/shell/option_menu_dialog.h"
#include "app/storehouse/memories/gallery_selection_dialog.h"
#include "base/format.h"
#include "engine/device.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/shop.h"
#include "savedata/time_service.h"
#include "storage/musics.h"
#include "texts/terms/adventure_result_selection_dialog.h"
#include "texts/terms/common.h"
#include "texts/terms/home_page.h"
#include "texts/terms/memories_dialog.h"
#include "texts/terms/puzzle_floor_selection_content.h"
#include "texts/terms/ranking_selection_dialog.h"

namespace pelmora {
namespace {

using engine::Control;

struct Hub : HubFixture {
    static constexpr int32_t Bun = 400, HerbTea = 500, Rusk = 1, Brioche = 2, Caraway = 3;
    static constexpr int32_t OldCellar = 2, Rootwood = 3, Castle = 8, Homework = 11;
    const Names None, Message{"CommonDialog"}, Tips{"DungeonTipsDialog"}, Gift{"OneTimeGiftItemDialog"},
        Items{"HomeItemSelectionDialog"}, Dungeons{"DungeonSelectionDialog"}, Confirmation{"DungeonConfirmationDialog"},
        Characters{"CharacterSelectionDialog"}, Expeditions{"ExpeditionSelectionDialog"}, Shop{"ShopDialog"},
        ExpeditionDetail{"ExpeditionDetailDialog", "ExpeditionSelectionDialog"}, Memories{"MemoriesDialog"};

    void Clear(std::initializer_list<int32_t> dungeonIds) {
        for (const auto id : dungeonIds) drive::ClearDungeon(Game, id);
        Game.CharacterModel->UpdateUnlockedCharacterIds();  // nobody is announced
    }
    void ChooseDungeon(const std::string& name, const Names& dialogs) {
        Choose(name, {"DungeonDetailDialog", Dungeons[0]});
        Press("decide", dialogs);
    }
    void ComeBack(DungeonResultType type, int32_t dungeonId) {
        const AdventureResult result{.DungeonMasterId = dungeonId, .ResultType = type};
        Scene.GroupNavigator.NavigateAsync("Home", std::make_shared<HomeGroupModel>(Game, result)).FireAndForget();
        Player.Wait(kSettleTicks);
    }
    const DungeonGroupModel& Requested() const {
        if (Group() != "Dungeon") throw drive::Failure("the hub was not left for a dungeon");
        return dynamic_cast<const DungeonGroupModel&>(*Scene.GroupNavigator.CurrentPage()->DataContext());
    }
    std::array<int32_t, 4> RequestedRun() const {
        const auto& run = Requested();
        return {run.SelectedDungeonMasterId, run.SelectedCharacterMasterId, run.SelectedFloorNumber, run.PlayerLevel};
    }
    size_t Stored() const { return Game.ItemModel->StorehouseItems().Count(); }
    bool Plays(Musics music) const { return GetCurrentBgm(*Scene.GroupNavigator.CurrentPage()) == GetPlayList(music); }
    engine::Handle<engine::SceneObject> WalkingCharacter() const {
        for (const auto& child : Object("walkers").Children())
            if (child->IsAlive() && child->Name().find("player") != std::string::npos) return *child;
        throw drive::Failure("no character walks");
    }
};
INSTANTIATE_TEST_SUITE_P(By, Hub, testing::Values(Hand::Touch, Hand::Pad), NameOfHand);

// ── arrival

TEST_P(Hub, TheArrivalShowsHelpGiftsTrophyAndRewardsInOrderAndOnce) {
    Clear({Castle});
    for (const auto enemy : {1, 2, 3}) drive::TameEnemy(Game, enemy);
    Player.SetIsWatched(true);
    Player.Arrive();
    Player.See("The Bakery Yard", true);
    Press("read", Gift);
    EXPECT_EQ(Stored(), 0u);  // not before the dialog closes
    Press("close", Gift);
    EXPECT_EQ(Stored(), 2u);

    Player.Arrive();  // broken off: the rest comes next time
    Player.See("The Queen's Spoonful", true);
    Press("close", Gift);
    Player.See("Today's Errand", true);
    Press("close", {"ImageDialog"});
    EXPECT_FALSE(Object("trophy").GetComponent<CommonButton>()->Interactable());
    Press("close", Gift);  // for three tamed monsters
    Press("close", Tips);
    Player.See("A New Guest", true);
    Press("read", None);
    EXPECT_TRUE(Object("trophy").GetComponent<CommonButton>()->Interactable());
    EXPECT_TRUE(Object("ranch-badge").IsActive());
    EXPECT_TRUE(Plays(Musics::BgmHome));

    Player.Arrive();
    EXPECT_EQ(Dialogs(), None);
    EXPECT_FALSE(Object("ranch-badge").IsActive());
    Player.MoveCalendar(24);
    Player.Arrive();
    Player.See("Today's Errand", true);
}

TEST_P(Hub, NothingOpensUnderADailyGiftThatTheTimeServersBringLate) {
    Player.GoHome();
    std::promise<std::optional<DateTime>> answer;
    Game.TimeService->Source = [later = answer.get_future().share()] { return later.get(); };
    Player.Arrive();
    EXPECT_FALSE(engine::TouchableObject(Scene.Engine(), "shop"));
    answer.set_value(Scene.Engine().Date().AddSeconds(86400));
    while (!Game.TimeService->GetNtpTime()) std::this_thread::yield();
    Player.Wait(kSettleTicks);
    Press("close", None);
    Press("shop", Shop);
}

TEST_P(Hub, ALostRunBringsItsHelpAndAFirstClearAsksForAReviewUntilThePlayerAgrees) {
    Clear({Castle});
    Player.SetIsWatched(true);
    Player.GoHome();
    ComeBack(DungeonResultType::GameClear, Castle);
    EXPECT_EQ(Dialogs(), None);  // there is no store page

    const std::string storePage = "https://store.example/pelmora";
    ReviewManager review(Scene.Engine().Device(), storePage);
    const auto published = SetDataBagValue(Scene, &review);
    ComeBack(DungeonResultType::EscapeWithAllItems, Castle);
    EXPECT_EQ(Dialogs(), None);
    ComeBack(DungeonResultType::GameOver, Castle);
    Player.See("Lit Again", true);
    Press("read", None);
    ComeBack(DungeonResultType::GameClear, Castle);
    Press("negative", None);
    EXPECT_EQ(Scene.Engine().Device().OpenedUrl(), "");
    ComeBack(DungeonResultType::GameClear, Castle);
    Press("positive", None);
    EXPECT_EQ(Scene.Engine().Device().OpenedUrl(), storePage);
    ComeBack(DungeonResultType::GameClear, Castle);
    EXPECT_EQ(Dialogs(), None);
}

TEST_P(Hub, TheArrivalReportsTheGallerysAchievementFromItsExactCountOn) {
    GetDataBagValue<SocialController>(Scene)->SignIn(true).FireAndForget();
    for (int32_t enemy = 1; enemy <= 8; enemy++) drive::TameEnemy(Game, enemy);
    for (const auto& [enemy, unlocked] : {std::pair(9, "0/"), {10, "1/"}}) {
        drive::TameEnemy(Game, enemy);
        Player.GoHome();
        Press("memories", Memories);
        Choose(TermDefinition::RankingSelectionDialog::Achievement(), {"GamesAchievementsDialog"});
        Player.See(unlocked, true);
        Press("close", None);
    }
}

TEST_P(Hub, ATapOnTheRanchDuringTheArrivalIsKept) {
    Player.Arrive();
    Object("ranch").GetComponent<engine::Button>()->Press();
    Press("close", Gift);
    Press("close", Gift);
    EXPECT_EQ(Group(), "Home");
    Press("close", None);
    EXPECT_EQ(Group(), "Ranch");
}

// ── the view

TEST_P(Hub, GoldAndBadgesFollowTheProgressAndTwoTapsInATickStartOneFlow) {
    Player.GoHome();
    EXPECT_FALSE(Object("dungeon-badge").IsActive() || Object("shop-badge").IsActive());
    Game.ItemModel->AddGold(12480);
    Player.See("12,480G", true);
    Clear({OldCellar});
    Player.GoHome();
    EXPECT_TRUE(Object("dungeon-badge").IsActive() && Object("shop-badge").IsActive());

    for (const auto* name : {"shop", "baggage", "ranch"}) Object(name).GetComponent<engine::Button>()->Press();
    Player.Wait(kSettleTicks);
    EXPECT_EQ(Dialogs(), Shop);
    Press("close", None);
    EXPECT_EQ(Group(), "Home");
    EXPECT_FALSE(Object("shop-badge").IsActive());
}

TEST_P(Hub, ThePadsFocusGoesRoundSkipsWhatIsOffAndRestsUnderADialog) {
    Player.GoHome();
    EXPECT_FALSE(Object("focus").IsActive());
    const auto after = [&](std::initializer_list<Control> keys) {
        Names focused;
        for (const auto key : keys) Player.Hold(key, 1), focused.push_back(Focus());
        return focused;
    };
    EXPECT_EQ(after({Control::PadUp, Control::PadRight, Control::PadUp, Control::PadUp, Control::PadUp, Control::PadUp,
                     Control::PadUp, Control::PadDown, Control::PadLeft}),
              (Names{"baggage", "expedition", "shop", "memories", "fairy", "ranch", "dungeon", "ranch", "fairy"}));
    EXPECT_TRUE(Object("focus").IsActive());
    after({Control::PadRight, Control::PadRight});
    EXPECT_EQ(Focus(), "dungeon");
    EXPECT_LT(Object("focus").SiblingIndex(), Object("dungeon-badge").SiblingIndex());  // below it
    after({Control::PadLeft, Control::PadLeft});
    Press("options", {"OptionMenuDialog"});
    EXPECT_EQ(after({Control::PadRight}), Names{"fairy"});
    Press("close", None);
    for (auto* button : Object("view").GetComponentsInChildren<CommonButton>()) button->SetInteractable(false);
    EXPECT_EQ(after({Control::PadUp}), Names{"fairy"});
}

// ── characters

TEST_P(Hub, EachNewCharacterIsAnnouncedOnce) {
    Player.SetIsWatched(true);
    Player.GoHome();
    for (const int32_t id : {Caraway, Brioche}) Game.CharacterModel->UnlockCharacter(id);
    Player.Arrive();
    Press("negative", Tips);
    Player.See("Who Goes", true);
    Press("read", None);
    Player.Arrive();  // one at each arrival
    Press("negative", None);
    Player.Arrive();
    EXPECT_EQ(Dialogs(), None);
}

TEST_P(Hub, ANewCharacterMayTakeOverAndTheWalkerIsRebuiltOnlyByAChange) {
    Player.GoHome();
    Game.CharacterModel->UnlockCharacter(Brioche);
    Player.Arrive();
    const auto rusk = WalkingCharacter();
    Press("positive", Characters);
    Player.See("Brioche", true);
    Press("headgear", {"HeadgearSelectionDialog"});
    Press("close", Characters);
    Player.See("Brioche", true);
    Press("change", None);
    EXPECT_EQ(Game.CharacterModel->LatestSelectedCharacterId(), Brioche);
    Player.See("Brioche", true);
    EXPECT_FALSE(rusk);

    Player.Arrive();
    const auto brioche = WalkingCharacter();
    Press("character", Characters);
    Press("close", None);
    EXPECT_TRUE(brioche);
    while (!engine::TouchableObject(Scene.Engine(), "walker")) Player.Wait(1);  // she may be in the cellar
    Player.Tap("walker");
    Player.Wait(kSettleTicks);
    Game.ItemModel->EquipHeadgear(Brioche, 1022);
    Press("close", None);
    EXPECT_FALSE(brioche);
}

// ── dungeons

TEST_P(Hub, TheDungeonFlowReturnsToItsConfirmationAndStartsTheChosenCharacter) {
    Game.CharacterModel->UnlockCharacter(Brioche);
    Player.GoHome();
    Press("baggage", Items);
    Press("close", None);
    Press("dungeon", Dungeons);
    ChooseDungeon("Old Cellar", Confirmation);
    Press("storehouse", Items);
    Player.See("Herb Tea", true);
    Press("close", Confirmation);
    Press("change", Characters);
    Press("next");
    Press("change", Confirmation);
    Press("back", Dungeons);
    Press("close", None);
    Player.See("Brioche", true);  // the hub follows

    Press("dungeon", Dungeons);
    ChooseDungeon("Old Cellar", Confirmation);
    Press("ok");
    EXPECT_EQ(RequestedRun(), (std::array{OldCellar, Brioche, 1, 1}));
}

TEST_P(Hub, APuzzleIsPlayedByTheTutorialsCharacter) {
    Game.CharacterModel->UnlockCharacter(Brioche);
    Clear({1, OldCellar});
    Game.CharacterModel->SetLatestSelectedCharacterId(Brioche);
    Player.GoHome();
    Press("dungeon", Dungeons);
    ChooseDungeon("Fairy Homework", {"PuzzleFloorSelectionDialog"});
    Press("back", Dungeons);
    ChooseDungeon("Fairy Homework", {"PuzzleFloorSelectionDialog"});
    Choose(Format(TermDefinition::PuzzleFloorSelectionContent::FloorNumberFormat(), 1),
           {"CommonDialog", "PuzzleFloorSelectionDialog"});
    Press("positive");
    Player.Wait(kSettleTicks);
    EXPECT_EQ(RequestedRun(), (std::array{Homework, Rusk, 1, 1}));
}

// ── expeditions

TEST_P(Hub, AnExpeditionThatCannotRunSaysWhyAndOneThatCanIsPresented) {
    Clear({1, OldCellar, Rootwood});
    Player.GoHome();
    auto& expeditions = *Game.ExpeditionModel;
    expeditions.AddExpeditionTicket(-99);
    ASSERT_TRUE(expeditions.ExecExpedition(*Game.Masters()->GetExpedition(1), 2));
    Press("expedition", Expeditions);
    Choose("Pantry Run", ExpeditionDetail);
    Press("decide", Message);
    Player.See("Come back tomorrow.", true);
    Press("close", Expeditions);
    Choose("Mushroom Hunt", ExpeditionDetail);
    Press("decide", Message);
    Player.See("Needed: 1, in your pocket: 0", true);
    Press("positive", Shop);
    expeditions.AddExpeditionTicket(1);
    Press("medals", {"MedalShopDialog"});  // the shop's buttons work here, too
    Press("close", Expeditions);
    Choose("Mushroom Hunt", ExpeditionDetail);
    Press("decide");
    Player.Wait(kSettleTicks);
    EXPECT_EQ(Requested().Mode, DungeonGroupModel::ExecMode::Expedition);
    EXPECT_EQ(Requested().ExpeditionResult.Rewards.size(), 1u);
    EXPECT_EQ(expeditions.ExpeditionTickets().Item(), 0);
}

TEST_P(Hub, AFullStorehouseStopsTheExpeditionFlow) {
    Player.GoHome();
    const int32_t room = Game.ItemModel->StorehouseCapacity() - int32_t(Stored());
    drive::GiveItems(Game, ItemStorageType::Storehouse, HerbTea, 0, room - 1);
    Press("expedition", Expeditions);
    Press("close", None);
    drive::GiveItems(Game, ItemStorageType::Storehouse, HerbTea);
    Press("expedition", Message);
    Press("positive", Items);
    Press("close", None);
}

// ── shops and the fairy

TEST_P(Hub, TheShopsLeadToTheBaggageAndThenToTheGalleryRewards) {
    Player.GoHome();
    Press("shop", Shop);
    Press("medals", {"MedalShopDialog"});
    Press("close", None);
    Press("shop", Shop);
    for (const auto enemy : {1, 2, 3}) drive::TameEnemy(Game, enemy);
    Press("bag", Items);
    Press("close", Gift);
    Press("close", None);
    EXPECT_TRUE(Game.GalleryModel->GetGalleryRewards().empty());
}

TEST_P(Hub, TheMedalShopLeadsToAFullBaggage) {
    Player.GoHome();
    Game.ItemModel->AddMedal(99);
    drive::GiveItems(Game, ItemStorageType::Baggage, HerbTea, 0, Game.CharacterModel->GetBaggageCapacity(Rusk));
    const_cast<ShopMaster*>(Game.Masters()->GetShop(101))->Item.ItemMasterId = Bun;  // no medal row needs room yet
    Press("shop", Shop);
    Press("medals", {"MedalShopDialog"});
    Choose("Bun", {"ShopPurchaseDialog", "MedalShopDialog"});
    Press("purchase", {"CommonDialog", "MedalShopDialog"});
    Press("positive", Items);
    Press("close", None);
}

TEST_P(Hub, TheFairyGivesOneBreadWhereThereIsNoneAndElseAHint) {
    auto& items = *Game.ItemModel;
    Player.GoHome();
    Player.SetIsWatched(true);
    EXPECT_TRUE(Object("hint").IsActive() && !Object("bread").IsActive());  // the welcome gift has a bun
    Press("fairy");
    ReadDrama();
    EXPECT_EQ(Dialogs(), None);

    items.ResetItems({}, {}, {});
    drive::GiveItems(Game, ItemStorageType::Baggage, HerbTea, 0, Game.CharacterModel->GetBaggageCapacity(Rusk));
    EXPECT_TRUE(Object("bread").IsActive() && !Object("hint").IsActive());
    Press("fairy", Tips);
    Press("read", Message);
    Player.See("Your basket is full.", true);
    Press("close", None);

    items.ResetItems({}, {}, {});
    Press("fairy");
    ReadDrama();
    EXPECT_EQ(Dialogs(), Names{"GotBreadDialog"});
    Press("close", None);
    ASSERT_EQ(items.BaggageItems().Count(), 1u);
    EXPECT_EQ(items.BaggageItems().Items()[0].ItemMasterId, Bun);
    items.ResetItems({}, {}, {});
    EXPECT_TRUE(Object("hint").IsActive());
}

// ── memories, options and the trophy

TEST_P(Hub, EachMemoryOpensItsDialogAndEndsTheFlow) {
    Player.GoHome();
    const std::pair<std::string, std::string> rows[] = {
        {GetGalleryTitle(GalleryMasterType::Enemy), "GallerySelectionDialog"},
        {GetGalleryTitle(GalleryMasterType::Item), "GallerySelectionDialog"},
        {GetGalleryTitle(GalleryMasterType::Equipment), "GallerySelectionDialog"},
        {TermDefinition::AdventureResultSelectionDialog::History(), "AdventureResultSelectionDialog"},
        {TermDefinition::MemoriesDialog::BattleRecord(), "PlayRecordDialog"},
        {TermDefinition::HomePage::Ranking(), "RankingSelectionDialog"},
        {TermDefinition::RankingSelectionDialog::Achievement(), "GamesAchievementsDialog"},
        {TermDefinition::RankingSelectionDialog::Leaderboard(), "LeaderboardsDialog"}};
    for (const auto& [row, dialog] : rows) {
        Press("memories", Memories);
        Choose(row, {dialog});
        if (dialog == "GallerySelectionDialog") Player.See(row, true);
        Press("close", None);
    }
}

TEST_P(Hub, ARankedRunIsReplayedUnlessItsFileIsGone) {
    const Names rankings{"RankingSelectionDialog"}, runs{"AdventureResultSelectionDialog"};
    Player.GoHome();
    Player.Enter(OldCellar, {}, 10);
    Player.Wait(kSettleTicks);
    // At level 1 on the last floor, striking the air soon ends the run.
    for (int i = 0; i < 2000 && (Group() != "Home" || !Dialogs().empty()); i++) {
        if (Dialogs().empty())
            Player.Hold(Control::X, 1);
        else if (Dialogs()[0] == "DangerDialog")  // asked again, since declining ends the run
            Player.Tap("positive");
        else
            Scene.DialogManager.Dialogs()[0]->Close();
        Player.Wait(kSettleTicks);
    }
    const auto played = Game.DungeonModel->RankingStorage.GetRanking(OldCellar).at(0);

    Press("memories", Memories);
    Choose("Ranking", rankings);
    Choose("Old Cellar", runs);
    Press("close", rankings);
    Choose("Old Cellar", runs);
    // The detail dialog refuses such a run before the flow can.
    dynamic_cast<ResultDialogBase<std::optional<AdventureResult>>&>(*Scene.DialogManager.Dialogs()[0])
        .Close(AdventureResult{.Date = played.Date.AddSeconds(-3600)});
    Player.Wait(kSettleTicks);
    Player.See(TermDefinition::Common::ReplayDataNotFoundErrorMessage(), true);
    Press("close", rankings);

    Choose("Old Cellar", runs);
    Choose(ToSeparateString(played.Score), {"AdventureResultDetailDialog", runs[0]});
    Press("replay");
    Player.Wait(kSettleTicks);
    EXPECT_EQ(Requested().Mode, DungeonGroupModel::ExecMode::DungeonReplay);
    EXPECT_EQ(Requested().AdventureResult->Date, played.Date);
}

TEST_P(Hub, TheOptionMenuLeadsToTheOpening) {
    Player.GoHome();
    Press("options", {"OptionMenuDialog"});
    Choose("Opening", None);
    EXPECT_EQ(Requested().Mode, DungeonGroupModel::ExecMode::Opening);
}

TEST_P(Hub, AnOptionMenuThatAnswersBackStartupLeadsToTheTitle) {
    Player.GoHome();
    Press("options", {"OptionMenuDialog"});
    dynamic_cast<ResultDialogBase<OptionMenuDialogResult>&>(*Scene.DialogManager.Dialogs()[0])
        .Close(OptionMenuDialogResult::BackStartup);  // no row of the menu does
    Player.Wait(kSettleTicks);
    EXPECT_EQ(Group(), "StartupTitle");
}

TEST_P(Hub, TheTrophyRollsTheCreditsOnceAndGivesTheMusicBack) {
    Clear({Castle});
    Player.GoHome();
    Scene.DramaManager().IsOn = true;
    Press("trophy", {"CreditTitleDialog"});
    EXPECT_TRUE(Plays(Musics::BgmTitle));
    for (int i = 0; i < 200 && !Dialogs().empty(); i++) Player.Wait(60);
    ReadDrama();
    EXPECT_TRUE(Plays(Musics::BgmHome));
    Player.Wait(kSettleTicks);

    const auto& page = *Scene.GroupNavigator.CurrentPage();
    ChangeMusic(page, GetPlayList(Musics::BgmTitle));
    Player.Wait(kSettleTicks);
    ChangeMusic(page, GetPlayList(Musics::BgmHome));
    EXPECT_TRUE(Plays(Musics::BgmHome)) << "a scene that begins now gives back what is to come";
    Player.Wait(kSettleTicks);

    Scene.DramaManager().IsOn = false;
    Object("trophy").GetComponent<engine::Button>()->Press();
    Player.Wait(2);
    Press("ranch", None);  // while the music fades
    Player.Wait(kSettleTicks);
    EXPECT_EQ(Group(), "Ranch");
    EXPECT_TRUE(Plays(Musics::BgmHome));
}

}  // namespace
}  // namespace pelmora
