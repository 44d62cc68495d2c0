// A player of middling skill for dungeons with stairs: it explores, fights in passages, heals, eats, equips and uses
// arrows, drinks, recipes, wands and crystals. It solves no puzzles. One object plays one run, with or without a
// screen:
//     SensiblePlayer player;
//     // whenever sys.State() == GameState::WaitInput:
//     sys.Execute(player.Choose(sys));
// Whoever drives it agrees to every question and closes every box; it steps on the stairs only to take them.
// It draws no random numbers, so the run's seed decides everything.
#pragma once
#include "savedata/player_act_type.h"
#include "sight.h"

namespace pelmora::balance {

// Who plays, and what they do without.
struct Person {
    std::string_view Name = "sensible";
    int32_t CharacterId = 1;
    int32_t StoryGoal = 70;    // in %, of the careers that should end the story
    bool UsesTakeaway = true;  // the Takeaway Recipe, which saves a lost run's finds
    bool IsCareless = false;   // never retreats, rests half as long, and plays tricks only as a last hope
};

class SensiblePlayer {
public:
    SensiblePlayer() = default;
    explicit SensiblePlayer(const Person& person) : _person(person) {}
    PlayerActRecord Choose(const MainSystem& sys);

private:
    // ── fighting.cpp
    Command Survive();      // when the next turn may be the last
    Command FallBack();     // into a passage, where enemies come one by one
    Command UseTrick();     // when plain blows would cost too much
    Command Strike();       // an enemy beside it
    Command MeetEnemies();  // those farther off

    // ── housekeeping.cpp
    Command Eat() const;
    Command Equip() const;
    Command UseInPeace() const;  // what cures, improves or identifies
    Command TakeUnderfoot() const;
    bool IsWanted(const DungeonItem& item) const;

    // ── sensible_player.cpp
    Command Rest() const;
    Command Explore();
    Command Follow(const std::optional<Way>& way) const;
    PlayerActRecord Wait() const { return {PlayerActType::Stepping, _sight.Self().Dir}; }

    Person _person;
    Sight _sight;
    struct {
        int32_t Number = 0;
        int32_t Retreats = 0;     // into passages
        int32_t AmbushTurns = 0;  // that it will still wait there
        int32_t WaitedTurns = 0;  // for enemies to come, since its last blow
        bool IsExplored = false;
    } _floor;
    int32_t _turn = 0, _commandsInTurn = 0;
};

}  // namespace pelmora::balance
