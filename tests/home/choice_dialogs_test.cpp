// The exact answers of the dialogs that prepare a run or an expedition. The scripts beside this file reach them through
// the hub.
#include <gtest/gtest.h>

#include "app/dungeonpage/achievement_dialogs.h"
#include "app/dungeonpage/render_character_view.h"
#include "app/home/dialogs/character_selection_dialog.h"
#include "app/home/dialogs/dungeon_selection_dialog.h"
#include "app/home/dialogs/expedition_dialogs.h"
#include "app/home/dialogs/expedition_result_dialog.h"
#include "app/home/dialogs/sealed_detail_dialog.h"
#include "app/home/dialogs/selection_results.h"
#include "app/shell/main_scene.h"
#include "drama/help_ids.h"
#include "dungeon/view/character_sprite.h"
#include "dungeon/view/motion.h"
#include "engine/sight.h"
#include "engine/templates.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/character.h"
#include "savedata/sync_repository.h"
#include "storage/temporary_folder.h"
#include "texts/terms/character_selection_dialog.h"

namespace pelmora {
namespace {

using Navigation = SelectDungeonNavigationType;
using Strings = std::vector<std::string>;
constexpr int32_t kOldCellar = 2, kSunkenKitchen = 7, kBelowTheBottom = 9, kHomework = 11, kBossRush = 12;
constexpr int32_t kRusk = 1, kBrioche = 2, kBun = 400;

// Dialogs above the title page.
struct ChoiceDialogs : testing::Test {
    ChoiceDialogs() {
        Scene.LocalizationManager.IsLanguageSelected = true;
        Scene.HelpManager().IsOn = false;
        Wait(120);
    }
    void Wait(int ticks) {
        while (ticks-- > 0) Engine.Tick();
    }
    template <class T = void>
    Task<T> Open(AnyModel model) {
        auto answer = ShowAsync<T>(GetDialogGroup(), std::move(model));
        Wait(30);
        return answer;
    }
    std::optional<engine::Vec2> Find(const std::string& words) {
        for (const auto& text : engine::SeenTexts(Engine))
            if (text.Words == words) return text.Area.Center();
        return {};
    }
    void Tap(const std::string& words) {
        const auto at = Find(words);
        ASSERT_TRUE(at) << words;
        for (const auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
            Engine.Input().SetTouch(1, phase, *at);
            Wait(1);
        }
        Wait(30);
    }
    void Press(engine::Control control) {
        Engine.Input().SetPads({"Pad"});
        for (const float value : {1.f, 0.f}) {
            Engine.Input().Set(control, value);
            Wait(1);
        }
        Wait(30);
    }
    void Record(int32_t dungeonId, const std::function<void(ActionRecordDungeon&)>& change) {
        ActionRecordDungeon record;
        record.MasterId = dungeonId, record.Unlocked = true;
        change(record);
        Game.Repository->DungeonRecords.Update(record);
    }
    void FillItems(size_t baggage, size_t freeInStorehouse) {
        int32_t id = 0;
        const auto buns = [&](size_t count) {
            std::vector<Item> items(count, {.ItemMasterId = kBun});
            for (auto& item : items) item.Id = ++id, item.SetRepository(*Game.Masters());
            return items;
        };
        Items.ResetItems(buns(size_t(Items.StorehouseCapacity()) - freeInStorehouse), buns(baggage), {});
    }
    template <class T>
    static std::optional<T> AnswerOf(const Task<T>& dialog) {
        return dialog.IsCompleted() ? std::optional(dialog.Result()) : std::nullopt;
    }

    const TemporaryFolder Folder;
    engine::Engine Engine{
        {.dataFolder = Folder.Path, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene& Scene = MainScene::Create(Engine, "en");
    GameModel& Game = Scene.GameModel;
    ItemModel& Items = *Game.ItemModel;
    DialogModelFactory& Models = Scene.DialogModelFactory;
};

TEST_F(ChoiceDialogs, ConfirmationAndPuzzleAnswerByBaggageAndProgress) {
    const struct {
        const char* what;
        int32_t dungeon, completedFloor;
        size_t baggage, freeInStorehouse;
        Strings taps;
        std::optional<DungeonSelectionResult> answer;  // none: it stays open
        size_t baggageAfter;
    } cases[] = {
        {"back", kOldCellar, 0, 0, 0, {"Back"}, {{Navigation::Back, 1, 1}}, 0},
        {"a baggage that just fits", kOldCellar, 0, 20, 0, {"Confirm"}, {{Navigation::GoForward, 1, 1}}, 20},
        {"one too many", kOldCellar, 0, 21, 30, {"Confirm", "Tidy up"}, {{Navigation::MyBag, 1, 1}}, 21},
        {"nothing to leave behind", kBelowTheBottom, 0, 0, 0, {"Confirm"}, {{Navigation::GoForward, 1, 1}}, 0},
        {"stored", kBelowTheBottom, 0, 3, 3, {"Confirm", "Store it all", "Close"}, {{Navigation::GoForward, 1, 1}}, 0},
        {"not stored", kBelowTheBottom, 0, 3, 3, {"Confirm", "Close"}, {}, 3},
        {"no room to store", kBelowTheBottom, 0, 3, 2, {"Confirm", "Tidy up"}, {{Navigation::MyBag, 1, 1}}, 3},
        {"boss rush", kBossRush, 0, 0, 0, {"Confirm"}, {{Navigation::GoForward, 1, 35}}, 0},
        {"short of the checkpoint", kSunkenKitchen, 14, 0, 0, {"Confirm"}, {{Navigation::GoForward, 1, 1}}, 0},
        {"checkpoint", kSunkenKitchen, 15, 0, 0, {"Next", "From 16F"}, {{Navigation::GoForward, 16, 32}}, 0},
        {"first floor", kSunkenKitchen, 15, 0, 0, {"Next", "From 1F"}, {{Navigation::GoForward, 1, 1}}, 0},
        {"puzzle closed", kHomework, 0, 0, 0, {"Close"}, {{Navigation::Back, 1, 1}}, 0},
        {"next puzzle", kHomework, 3, 0, 0, {"Homework 4", "OK"}, {{Navigation::GoForward, 4, 1}}, 0},
        {"locked puzzle", kHomework, 3, 0, 0, {"Homework 5", "Close"}, {}, 0},
        {"puzzle, two of three stored",
         kHomework,
         0,
         3,
         2,
         {"Homework 1", "OK", "Store it all", "Tidy up"},
         {{Navigation::MyBag, 1, 1}},
         1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Record(c.dungeon, [&](auto& record) { record.CompletedFloorNumber = c.completedFloor; });
        FillItems(c.baggage, c.freeInStorehouse);
        const auto dialog =
            Open<DungeonSelectionResult>(c.dungeon == kHomework ? Models.CreatePuzzleFloorSelection(c.dungeon)
                                                                : Models.CreateDungeonConfirmation(c.dungeon, kRusk));
        for (const auto& words : c.taps) Tap(words);
        EXPECT_EQ(AnswerOf(dialog), c.answer);
        EXPECT_EQ(Items.BaggageItems().Count(), c.baggageAfter);
        if (dialog.IsCompleted()) continue;
        Press(engine::Control::Escape);
        EXPECT_EQ(AnswerOf(dialog), (DungeonSelectionResult{Navigation::Back, 0, 0}));
    }
}

TEST_F(ChoiceDialogs, ThePadChoosesWhereARunBegins) {
    Record(kSunkenKitchen, [](auto& record) { record.CompletedFloorNumber = 15; });
    using enum engine::Control;
    for (const auto& [button, answer] : {std::pair(PadA, DungeonSelectionResult{Navigation::GoForward, 1, 1}),
                                         {PadY, DungeonSelectionResult{Navigation::GoForward, 16, 32}}}) {
        const auto dialog = Open<DungeonSelectionResult>(Models.CreateDungeonConfirmation(kSunkenKitchen, kRusk));
        Press(PadY);
        Press(button);
        EXPECT_EQ(AnswerOf(dialog), answer);
    }
}

TEST_F(ChoiceDialogs, HelpsOfNewDungeonsComeOneByOneAfterThatOfTheList) {
    // No dungeon of the tables has such a help yet, so three borrow one.
    for (const auto& [dungeon, help] : {std::pair(kOldCellar, HelpIdGetter::HomePageShopDialogOpened),
                                        {kSunkenKitchen, HelpIdGetter::NotesOnStartDungeonFromCheckpoint},
                                        {kHomework, HelpIdGetter::HomePageExpeditionDialogOpened}}) {
        const_cast<DungeonMaster*>(Game.Masters()->GetDungeon(dungeon))->NewAdditionHelpId = help;
        Record(dungeon, [](auto&) {});
    }
    Game.Repository->DungeonLineupIds.Add(Id{kOldCellar});  // no longer new
    Scene.HelpManager().IsOn = true;
    (void)Open(Models.CreateDungeonSelection());
    for (const char* title : {"Where to Go", "Starting Halfway", "Errands"}) {
        Wait(60);
        EXPECT_TRUE(Find(title)) << title;
        EXPECT_EQ(Scene.DialogManager.Dialogs().size(), 2u);
        Press(engine::PadControlNamed("A"));
    }
    EXPECT_EQ(Scene.DialogManager.Dialogs().size(), 1u);
}

TEST_F(ChoiceDialogs, StarsAreRainbowOnlyWithEveryFlagAndEverySeal) {
    const auto stars = [&](int32_t special, SealType sealed, bool isRanking = false) {
        Record(kSunkenKitchen, [&](auto& record) {
            record.AchievedCount = record.SpecialAchievedCountFromCheckpoint = 1;
            record.SpecialAchievedCount = special, record.Sealed = sealed;
        });
        auto& row = CreateView("Contents/DungeonSelectionContent", Scene.Object());
        EnableView(row, std::make_shared<DungeonSelectionContentModel>(
                            *Game.DungeonModel, *Game.Masters()->GetDungeon(kSunkenKitchen), isRanking));
        Wait(2);
        Strings looks;
        for (const auto* star : row.FindDeep("stars")->GetComponentsInChildren<engine::Image>())
            for (const std::string look : {"off", "gold", "rainbow"})
                if (star->Picture == Engine.Assets().Sprite("ui/star/" + look)) looks.push_back(look);
        return looks;
    };
    EXPECT_EQ(stars(1, SealType::All), (Strings{"rainbow", "rainbow", "rainbow"}));
    EXPECT_EQ(stars(1, SealType(254)), (Strings{"gold", "gold", "gold"}));
    EXPECT_EQ(stars(0, SealType::All), (Strings{"gold", "off", "gold"}));
    EXPECT_EQ(stars(1, SealType::All, true), Strings{});
}

TEST_F(ChoiceDialogs, SealsCheckTheirOwnRows) {
    (void)Open(std::make_shared<SealedDetailDialogModel>(SealType::Potion | SealType::Weapon));
    Strings checked;
    for (const char* name : {"weapon", "shield", "wand", "potion", "magic", "food", "crystal", "continue"})
        if (Scene.LowerPanel().FindDeep(name)->IsActive()) checked.push_back(name);
    EXPECT_EQ(checked, (Strings{"weapon", "potion"}));
}

TEST_F(ChoiceDialogs, AchievementAnimationLastsByWhatChanged) {
    using enum DungeonClearType;
    const auto ticksFor = [&](DungeonClearStatus now) {
        const DungeonClearStatus before{{Clear, true}, {SpecialClear, false}, {SpecialClearFromCheckpoint, false}};
        now.insert(before.begin(), before.end());
        const auto dialog = ShowAsync(GetDialogGroup(), std::make_shared<AchievementAnimationDialogModel>(before, now));
        int ticks = 0;
        for (; !dialog.IsCompleted() && ticks < 600; ticks++) Wait(1);
        return ticks;
    };
    const int unchanged = ticksFor({});
    EXPECT_NEAR(unchanged, 150, 20);  // and the fades
    EXPECT_EQ(ticksFor({{SpecialClear, true}}), unchanged + 36);
    EXPECT_EQ(ticksFor({{SpecialClear, true}, {SpecialClearFromCheckpoint, true}}), unchanged + 72);
}

TEST_F(ChoiceDialogs, CharacterSelectionComparesWithTheBaseCharacter) {
    auto dialog = Open<CharacterSelectionResult>(Models.CreateCharacterSelection({}, kRusk, kBrioche));
    const auto text = [&](const char* part) { return engine::Part<engine::Text>(Scene.LowerPanel(), part).GetText(); };
    EXPECT_EQ(text("hp"), "55 (<color=#00E6FF>+15</color>)");
    EXPECT_EQ(text("baggage"), "14 (<color=#FF0040>-6</color>)");
    EXPECT_FALSE(Find("Change"));
    Game.CharacterModel->UnlockCharacter(kBrioche);
    Wait(1);
    EXPECT_TRUE(Find("Change"));

    Press(engine::PadControlNamed("Left"));
    Press(engine::PadControlNamed("Left"));  // there is no way round
    EXPECT_EQ(text("hp"), "40");
    Tap("Chosen");
    EXPECT_FALSE(dialog.IsCompleted());
    Press(engine::PadControlNamed("A"));
    EXPECT_EQ(AnswerOf(dialog), CharacterSelectionResult::ChangeCharacter(kRusk));

    const CharacterSelectionDialogModel strangers(*Game.Masters(), *Game.CharacterModel, Items, {}, 98, 99);
    EXPECT_EQ(strangers.Base->Id, kRusk);
    EXPECT_EQ(strangers.Selected.Value(), strangers.Base);
}

TEST_F(ChoiceDialogs, ADungeonOffersOnlyItsApprovedCharacters) {
    // No dungeon of the tables has such a list yet.
    auto& approved = const_cast<DungeonMaster*>(Game.Masters()->GetDungeon(kOldCellar))->ApprovedCharacterIds;
    approved = {3, kBrioche};
    const CharacterSelectionDialogModel two(*Game.Masters(), *Game.CharacterModel, Items, kOldCellar, kRusk, kRusk);
    EXPECT_EQ(two.Characters, (std::vector{Game.Masters()->GetCharacter(kBrioche), Game.Masters()->GetCharacter(3)}));
    EXPECT_EQ(two.Selected.Value()->Id, kBrioche);

    approved->clear();  // nobody, while no list means everybody
    const auto dialog = Open<CharacterSelectionResult>(Models.CreateCharacterSelection(kOldCellar, kRusk, kRusk));
    EXPECT_TRUE(Find(TermDefinition::CharacterSelectionDialog::ThereAreNoSelectableCharacters()));
    for (const char* button : {"A", "Y", "Left", "Right"}) Press(engine::PadControlNamed(button));
    EXPECT_FALSE(dialog.IsCompleted());
    Tap("Back");
    EXPECT_EQ(AnswerOf(dialog), CharacterSelectionResult::Close());
}

TEST_F(ChoiceDialogs, OnceOnlyRewardsComeFirstAndAreCheckedWhenOwned) {
    // No expedition of the tables has such rewards yet.
    const auto& masters = *Game.Masters();
    const int32_t owned = masters.GetCharacter(kBrioche)->HeadgearItemIds.at(0);
    auto& table = const_cast<ExpeditionMaster*>(masters.GetExpedition(1))->JustOnceItemLotteryTable.emplace();
    for (const int32_t id : {owned, masters.GetCharacter(kRusk)->HeadgearItemIds.at(0)}) {
        auto& entry = table.Rewards.emplace_back();
        entry.ItemMasterId = id, entry.Probability = 250, entry._masters = &masters;
    }
    Game.Repository->AcquiredItemIds.Add(Id{owned});

    const auto rows = ExpeditionDetailDialogModel(masters, Items, *Game.ExpeditionModel, 1).GetExpeditionRewards();
    ASSERT_GT(rows.size(), 2u);
    EXPECT_EQ(rows[0]->ItemMaster.Id, owned);
    EXPECT_EQ(rows[0]->ProbabilityText(), "2.5%");
    EXPECT_EQ(rows[0]->IsAcquired, true);
    EXPECT_EQ(rows[1]->IsAcquired, false);
    EXPECT_EQ(rows[2]->IsAcquired, std::nullopt);
}

TEST_F(ChoiceDialogs, ExpeditionDetailOffersAsManyRunsAsCanBePaid) {
    constexpr int32_t fleaMarket = 4;  // two tickets a run
    const struct {
        int32_t tickets;
        const char *amount, *button;
        int32_t runs;
    } cases[] = {{1, "<color=#FF0040>2</color>", "Send Pinch", 1},
                 {3, "<color=#FFFFFF>2</color>", "Send Pinch", 1},
                 {5, "<color=#FFFFFF>2</color>", "Send ×2", 2},
                 {13, "<color=#FFFFFF>2</color>", "Send ×5", 5}};
    for (const auto& c : cases) {
        Game.Repository->ExpeditionTicket.Update(c.tickets);
        const auto dialog = Open<int32_t>(Models.CreateExpeditionDetail(fleaMarket));
        EXPECT_EQ(engine::Part<engine::Text>(Scene.LowerPanel(), "amount").GetText(), c.amount);
        EXPECT_EQ(Scene.LowerPanel().FindDeep("multiple")->IsActive(), c.runs > 1);
        Tap(c.button);
        EXPECT_EQ(AnswerOf(dialog), c.runs);
    }
}

TEST_F(ChoiceDialogs, RewardChancesAreSharesOfTheDrawRoundedToATenth) {
    const auto& masters = *Game.Masters();
    std::map<std::string, std::string> chances;
    for (const auto& row : ExpeditionDetailDialogModel(masters, Items, *Game.ExpeditionModel, 1).GetExpeditionRewards())
        chances[row->ItemMaster.Name] = row->ProbabilityText();
    EXPECT_EQ(chances["Bun"], "33.3%");  // 400 of 1,200
    EXPECT_EQ(chances["Insight Recipe"], "16.7%");
    for (const auto& [probability, text] : {std::pair(1, "0.0%"), {5, "0.1%"}, {15, "0.2%"}, {10000, "100.0%"}})
        EXPECT_EQ(RewardItemContentModel(*masters.GetItem(kBun), probability, {}).ProbabilityText(), text);
}

TEST_F(ChoiceDialogs, ExpeditionResultHasALineForEachRewardAndRaysForTheRareOne) {
    std::vector<ExpeditionReward> rewards{
        {{.ItemMasterId = kBun}}, {{.ItemMasterId = 100, .IsCursed = true}}, {{.ItemMasterId = 101}, true}};
    rewards[2].Item.BonusAbility = {1, Game.Masters()->GetItem(104)->Abilities.at(0)};
    for (auto& reward : rewards) reward.Item.SetRepository(*Game.Masters());
    const auto model = std::make_shared<ExpeditionResultDialogModel>(rewards);
    EXPECT_EQ(model->Description(),
              "For you: <color=#FFFFFF>Bun</color>\n"
              "For you: <color=#BB55FF>Rolling Pin</color>\n"
              "For you: <color=#00E6FF>Bread Knife</color><color=#00E6FF>Strong against beasts x1.5</color>\n");
    (void)Open(model);
    std::vector<bool> shines;
    for (const auto& icon : Scene.LowerPanel().FindDeep("icons")->Children())
        shines.push_back(icon->FindDeep("effect")->IsActive());
    EXPECT_EQ(shines, (std::vector{false, false, true}));
}

TEST_F(ChoiceDialogs, PreviewEatsAtTheTenthStepAndSleepsAfterTheTwentieth) {
    (void)Open<DungeonSelectionResult>(Models.CreateDungeonConfirmation(kOldCellar, kRusk));
    const auto& character = *Engine.FindFirst<RenderCharacterView>()->Character();
    int ateAt = 0, ticks = 30;
    for (; character.State() != Motion::Sleep && ticks < 6000; ticks++, Wait(1))
        if (!ateAt && character.State() == Motion::Eat) ateAt = ticks;
    // Three seconds, then one to three before each step, and the time of the attacks.
    EXPECT_TRUE(ateAt >= (3 + 11) * 60 && ateAt <= (3 + 11 * 4) * 60) << ateAt;
    EXPECT_TRUE(ticks >= ateAt + 10 * 60 && ticks <= ateAt + 10 * 4 * 60) << ticks;
}

}  // namespace
}  // namespace pelmora
