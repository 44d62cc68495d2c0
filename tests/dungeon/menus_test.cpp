// What the menu and the bag of a run lead to, with somebody who answers their questions.
#include <gtest/gtest.h>

#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/unattended_dialogs.h"
#include "dungeon/fixture.h"
#include "dungeon/view/key_pad.h"
#include "gamemodels/option_model.h"
#include "masterdata/skill_type.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

struct Answers final : UnattendedDialogs {
    Task<std::optional<DungeonMenuType>> DungeonMenu(bool, bool) override { return FromResult(std::optional(Entry)); }
    Task<> DungeonCharacterStatus(Player&, int32_t elapsedTurns, int32_t nextExp, const PlayTimer&) override {
        Shown = Format("{0} turns, {1} to the next level", elapsedTurns, nextExp);
        return CompletedTask();
    }
    Task<> DungeonMessageHistory(std::vector<std::string> messages) override {
        for (const auto& message : messages) Shown += message + ";";
        return CompletedTask();
    }
    DungeonMenuType Entry{};
    std::string Shown;
};

TEST(Menu, EveryEntryEndsInACommandOrWhereItBegan) {
    using enum DungeonMenuType;
    const struct {
        DungeonMenuType entry;
        DungeonType dungeon;
        int agrees;  // to so many questions
        std::vector<std::string> asked;
        bool hasEnded = false;
        std::string shown;
    } kCases[] = {
        {ShowStatus, DungeonType::Normal, 0, {}, false, "2 turns, 20 to the next level"},
        {ShowMessageHistory, DungeonType::Normal, 0, {}, false, "second;first;"},
        {ShowFoot, DungeonType::Normal, 0, {}},
        {ShowDungeonInterruption, DungeonType::Normal, 0, {"ConfirmInterruption"}},
        {ShowDungeonInterruption, DungeonType::Normal, 1, {"ConfirmInterruption"}, true},
        {ShowDungeonGiveUp, DungeonType::Normal, 1, {"ConfirmGiveUp", "ConfirmGiveUpAgain"}},
        {ShowDungeonGiveUp, DungeonType::BossRush, 2, {"ConfirmGiveUpBossRush", "ConfirmGiveUpAgain"}, true},
        {ShowDungeonGiveUp, DungeonType::Puzzle, 1, {"ConfirmGiveUpPuzzle"}, true},
        {RestartPuzzleFloor, DungeonType::Puzzle, 0, {"ConfirmRestartPuzzleFloor"}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(Format("entry {0}, {1} agreed", int(c.entry), c.agrees));
        TestMasters masters;
        masters.Dungeon.DungeonType = c.dungeon;
        TestRun run({"#####", "#@..#", "#####"}, masters);
        const auto answers = std::make_shared<Answers>();
        answers->Entry = c.entry;
        run.Sys.Dialogs = answers;
        std::vector<std::string> asked;
        run.Sys.ShowMessageBox = [&](std::string text, CommonDialogMode) {
            asked.push_back(std::move(text));
            return FromResult(int(asked.size()) <= c.agrees);
        };
        run.Play("step, step");
        run.Sys.Msg().Message("first");
        run.Sys.Msg().Message("second");
        run.Sys.KeyPad().OpenMenu.OnNext();
        EXPECT_EQ(asked, c.asked);
        EXPECT_EQ(answers->Shown, c.shown);
        EXPECT_EQ(run.Sys.RunTask().IsCompleted(), c.hasEnded);
        EXPECT_EQ(run.Sys.State(), c.hasEnded ? GameState::None : GameState::WaitInput);
        EXPECT_EQ(run.Sys.Result().has_value(), c.hasEnded && c.entry == ShowDungeonGiveUp);
        EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 3);  // no turn passes in a menu
    }
}

TEST(Menu, TheAttackThatChoseAnEntryIsNoBlow) {
    TestRun run({"#####", "#@..#", "#####"});
    const auto answers = std::make_shared<Answers>();
    run.Sys.Dialogs = answers;
    KeyPad::Touches touches{.IsAttack = true};
    run.Sys.KeyPad().Now = [&] { return touches; };
    run.Sys.KeyPad().OpenMenu.OnNext();
    for (int i = 0; i < 10; i++) run.Tick();
    EXPECT_EQ(run.Sys.State(), GameState::DisplayDialog);
    touches = {};
    run.Tick();
    EXPECT_EQ(run.Sys.State(), GameState::WaitInput);
    EXPECT_EQ(run.Log(), std::vector<std::string>{"ThereIsNothingOnYourFeet"});
}

struct BagAnswers final : UnattendedDialogs {
    std::vector<ItemActionType> Actions;  // one after another, then the menu is closed
    std::vector<float> ScrollPositions;
    Task<DungeonItemSelectionDialogResult> DungeonItemSelection(Player& player,
                                                                DungeonItemSelectionDialogResult last) override {
        ScrollPositions.push_back(last.ScrollPosition);
        DungeonItemSelectionDialogResult result;
        if (!Actions.empty())
            result = {DungeonItemSelectionDialogResult::ResultType::SelectItem, player.Items().at(0), 0.5f, false};
        return FromResult(result);
    }
    Task<ItemActionType> DungeonItemOperation(Player&, ItemRef, bool, std::function<FieldItemRef()>) override {
        const auto action = Actions.front();
        Actions.erase(Actions.begin());
        return FromResult(action);
    }
};

TEST(Menu, TheBagOpensAgainUntilSomethingIsDone) {
    TestMasters masters;
    masters.AddItem(40, "Bun", ItemCategoryType::Food, Skill{SkillType::Bread, {50}});
    TestRun run({"####", "#@.#", "####"}, masters);
    const auto answers = std::make_shared<BagAnswers>();
    run.Sys.Dialogs = answers;
    const auto bun = run.Give(40);
    answers->Actions = {ItemActionType::Close, ItemActionType::Put};
    run.Sys.KeyPad().Item.OnNext();
    run.Idle();
    EXPECT_EQ(answers->ScrollPositions, (std::vector{1.f, 0.5f}));
    EXPECT_FALSE(run.Sys.Player().GetItem(bun->Id));
    answers->Actions = {ItemActionType::Use};
    run.Sys.KeyPad().Search.OnNext();
    run.Idle();
    EXPECT_TRUE(run.Sys.FieldItems.empty());
    run.Sys.KeyPad().Search.OnNext();
    EXPECT_EQ(run.Log().back(), "ThereIsNothingOnYourFeet");
    EXPECT_EQ(run.Sys.State(), GameState::WaitInput);
}

TEST(Settings, HoldAtTheNextStart) {
    const TemporaryFolder folder;
    const auto storage = std::make_shared<LocalFolderStorage>(folder.Path);
    OptionModel options(storage);
    options.SwapButtons = true;
    options.SaveClientConfig();
    EXPECT_TRUE(OptionModel(storage).SwapButtons);
}

}  // namespace
}  // namespace pelmora
