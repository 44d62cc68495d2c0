// Whoever presses on and on, at one place or with one key, comes home from every run, and there nothing begins.
#include "app/run_session.h"
#include "progress.h"

namespace pelmora {
namespace {

constexpr int32_t kCellar = 2, kLarder = 4, kTimeAttack = 10, kPuzzle = 11, kBossRush = 12;

const std::pair<const char*, void (*)(RunSession&)> kStarts[] = {
    {"the home after the ending", [](RunSession& game) { game.Player.Arrive(); }},
    {"the home with only the puzzles left",
     [](RunSession& game) {
         for (const int32_t id : {9, kTimeAttack, kBossRush}) drive::ClearDungeon(game.Game(), id);
         game.Player.Arrive();
     }},
    {"the trophy's scene",
     [](RunSession& game) {
         game.Player.GoHome();
         game.Player.SetIsWatched(true);
         game.Tap("trophy");
         game.WaitUntil([&] { return game.IsDramaPlaying(); });
     }},
    {"a clear", [](RunSession& game) { game.Enter(kCellar, 10), game.TakeStairs(); }},
    {"an escape", [](RunSession& game) { game.Enter(kLarder), game.Escape(); }},
    {"a run given up", [](RunSession& game) { game.Enter(kLarder), game.GiveUp(); }},
    {"a fall", [](RunSession& game) { game.Enter(kLarder), game.Starve(); }},
    {"a fall in the time attack", [](RunSession& game) { game.Enter(kTimeAttack), game.Starve(); }},
    {"a fall in the boss rush", [](RunSession& game) { game.Enter(kBossRush), game.Starve(); }},
    {"the last puzzle", [](RunSession& game) { game.Enter(kPuzzle, 10), game.TakeStairs(); }},
};

// Of a player who has cleared the story and owns nothing but gold.
void PressOn(void (*start)(RunSession&), int interval, const std::function<void(RunSession&)>& press,
             const RunSession::Names& lastDialogs) {
    RunSession game;
    game.Items().ResetItems({}, {}, {});
    for (int32_t id = kCellar; id <= 8; id++) drive::ClearDungeon(game.Game(), id);
    start(game);
    game.Player.SetIsWatched(true);
    const int32_t gold = game.Items().Gold().Item();
    bool wasHome = false;
    for (int presses = 0; presses < 150; presses++) {
        press(game);
        for (int i = 1; i < interval; i++) {
            game.Player.Wait(1);
            wasHome |= game.Group() == "Home";
            ASSERT_FALSE(game.Run() && game.Run()->IsReplaying());
            ASSERT_FALSE(wasHome && game.Group() != "Home");
        }
    }
    EXPECT_TRUE(wasHome && !game.IsDramaPlaying()) << game.Player.State();
    EXPECT_TRUE(std::ranges::count(lastDialogs, game.TopDialog())) << game.Player.State();
    EXPECT_GE(game.Items().Gold().Item(), gold);
}

TEST(PressingOn, LeadsHomeAndBeginsNothingThere) {
    for (const auto& [name, start] : kStarts)
        for (const int interval : {10, 40}) {
            SCOPED_TRACE(Format("{0}, every {1} ticks", name, interval));
            for (const auto key : {engine::Control::Return, engine::Control::PadA})
                PressOn(start, interval, [key](auto& game) { game.Player.Hold(key, 1); },
                        {"DungeonConfirmationDialog", "CommonDialog", "CharacterSelectionDialog"});
            for (const int x : {150, 360, 570})  // where dialogs have their buttons
                PressOn(
                    start, interval, [x](auto& game) { game.Play(Format("tap {0} 1178", x)); },
                    {"", "DungeonSelectionDialog", "CommonDialog", "CharacterSelectionDialog", "DungeonTipsDialog"});
        }
}

// What was pressed for its last line lies below.
TEST(PressingOn, PastTheLastLineOfASceneDoesNotStartItAgain) {
    RunSession game;
    for (int32_t id = kCellar; id <= 8; id++) drive::ClearDungeon(game.Game(), id);
    game.Player.GoHome();
    game.Player.SetIsWatched(true);
    const auto at = engine::TouchableObject(game.Player.Game().Engine(), "trophy")->Rect()->WorldRect().Center();
    const auto press = [&] {
        game.Player.Touch(at, at, 2);
        game.Player.Wait(20);
    };
    press();
    game.WaitUntil([&] { return game.IsDramaPlaying(); });
    while (game.IsDramaPlaying()) press();
    press();
    EXPECT_FALSE(game.IsDramaPlaying());
    game.Player.Wait(30);
    press();
    EXPECT_TRUE(game.IsDramaPlaying());
}

// Who goes on tapping a key of the run after a fall loses nothing by it, and watches no replay, which can't be left.
TEST(PressingOn, WhereTheRunsKeysLayRefusesNothingAndStartsNoReplay) {
    for (const std::string key : {"E", "SW", "shoot", "attack", "item"})
        for (const int32_t dungeon : {kCellar, kLarder}) {  // the cellar lets a fallen hero go on
            SCOPED_TRACE(Format("{0} in dungeon {1}", key, dungeon));
            RunSession game;
            game.Items().ResetItems({}, {}, {});
            game.Enter(dungeon);
            const auto at = engine::TouchableObject(game.Player.Game().Engine(), key)->Rect()->WorldRect().Center();
            game.Starve();
            for (int taps = 0; taps < 40 && game.Run(); taps++) {
                game.Player.Touch(at, at, 2);
                game.Player.Wait(20);
                ASSERT_FALSE(game.Run() && game.Run()->IsReplaying());
            }
            EXPECT_TRUE(game.Run() || dungeon != kCellar);
        }
}

}  // namespace
}  // namespace pelmora
