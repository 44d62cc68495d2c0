// Fingers press two arrows one shortly after the other, and leave them so.
#include "app/run_session.h"

namespace pelmora {
namespace {

using enum engine::Control;

struct Press {
    engine::Control Key;
    int Down, Up;  // ticks
};

// The steps that the keys lead to, and where the player looks in the end.
std::string Walk(RunSession& game, const std::vector<Press>& keys) {
    auto& run = *game.Run();
    while (!run.GetEnemies().empty()) run.RemoveEnemy(*run.GetEnemies().front(), DeathCauseType::System);
    run.Player().UpdateLoc({19, 5});
    run.Player().PlayWalk(Dir::S);
    std::string steps;
    int32_t turn = run.Dungeon().DungeonTurnCount;
    constexpr const char* names[] = {"N", "NE", "E", "SE", "S", "SW", "W", "NW"};
    Loc loc = run.Player().Loc();
    for (int tick = 0; tick < 100; tick++) {
        for (const auto& key : keys)
            for (const int change : {key.Down, key.Up})
                if (tick == change) game.Player.Game().Engine().Input().Set(key.Key, change == key.Down);
        game.Player.Wait(1);
        if (const Loc now = run.Player().Loc(); now != loc)
            steps += Format("{0} {1}, ", tick, names[int(std::exchange(loc, now).Toward(now))]);
    }
    EXPECT_EQ(run.Dungeon().DungeonTurnCount - turn, std::ranges::count(steps, ','));
    return steps + names[int(run.Player().Dir)];
}

TEST(Arrows, LeadWhereTheFingersMean) {
    RunSession game;
    game.Enter(2);
    // Each step comes with the tick in which it is done; it takes 12.
    const std::tuple<const char*, std::vector<Press>, std::string> cases[] = {
        {"a short tap", {{Right, 0, 1}}, "15 E, E"},
        {"a long tap", {{Right, 0, 15}}, "15 E, E"},
        {"a held arrow", {{Right, 0, 30}}, "15 E, 27 E, 39 E, E"},
        {"two at once", {{Right, 0, 5}, {Up, 0, 5}}, "12 NE, NE"},
        {"two, one after the other", {{Right, 0, 5}, {Up, 1, 7}}, "13 NE, NE"},
        {"two, 50 ms apart", {{PadRight, 0, 6}, {PadUp, 3, 11}}, "15 NE, NE"},
        {"two, let go between steps", {{Right, 0, 24}, {Up, 1, 29}}, "13 NE, 25 NE, NE"},
        {"two, of which one stays", {{Right, 0, 40}, {Up, 2, 8}}, "14 NE, 28 E, 40 E, E"},
        {"around a corner", {{Right, 0, 8}, {Up, 8, 20}}, "15 E, 27 N, N"},
        {"the stick", {{StickRight, 0, 3}}, "12 E, E"},
        {"a turn", {{Shift, 0, 30}, {Right, 10, 20}, {Up, 12, 23}}, "NE"},
        {"a turn whose button is let go first", {{Shift, 0, 20}, {Right, 10, 22}, {Up, 12, 24}}, "NE"},
        {"a turn by one arrow, the same", {{Shift, 0, 20}, {Right, 10, 23}}, "E"},
        {"walking on after a turn", {{Shift, 0, 20}, {Right, 10, 30}}, "38 E, E"},
    };
    for (const auto& [name, keys, steps] : cases) EXPECT_EQ(Walk(game, keys), steps) << name;
}

}  // namespace
}  // namespace pelmora
