// A run through the game's own dungeons, from the entrance to its end, played by commands alone.
//     WholeRun run({.SelectedDungeonMasterId = 2, .Seed = 5});
//     while (run.IsAsked()) run.Do({PlayerActType::Move, run.WayTo(run.Sys.Floor().StairsLoc())});
#pragma once
#include "app/shell/main_scene.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/main_system.h"
#include "engine/engine.h"

namespace pelmora {

class WholeRun {
public:
    WholeRun(const MasterRepository& masters, int32_t dungeonId, uint32_t seed, int32_t floor = 1)
        : Sys(masters, nullptr, Engine.World()) {
        Sys.Msg().Localize = [](std::string_view term, std::initializer_list<FormatArg>) { return std::string(term); };
        auto model = std::make_shared<DungeonPageModel>();
        model->SelectedDungeonMasterId = dungeonId;
        model->SelectedCharacterMasterId = masters.Characters()[0].Id;
        model->SelectedFloorNumber = floor;
        model->Seed = seed;
        End = Sys.StartDungeonAsync(model);
        Idle();
    }

    // The run waits for a command; false: it has ended.
    bool IsAsked() const { return Sys.State() == GameState::WaitInput; }
    void Do(const PlayerActRecord& command) {
        Sys.Execute(command);
        Idle();
    }
    void Idle() {
        for (int left = 120 * kTicksPerSecond; !End.IsCompleted(); left--) {
            if (left == 0) throw std::runtime_error("nothing goes on in state " + std::to_string(int(Sys.State())));
            if (IsAsked()) return;
            Tick();
        }
        End.Result();
    }
    void Tick() {
        Engine.Tick();
        Sys.Tick();
    }

    // The first step of a way that avoids nobody; none: there is no way.
    std::optional<Dir> WayTo(Loc goal) const {
        PathFinderMap map(Sys.Floor());
        const Loc from = Sys.Player().Loc();
        const auto path = AStarPathFinder(10000, true).GetReversalPath(from.ToGraphPosition(), goal.ToGraphPosition(), map);
        if (path.size() < 2) return {};
        return from.Toward(Loc::FromGraphPosition(path[path.size() - 2]));
    }

    engine::Engine Engine;
    MainSystem Sys;
    Task<> End;
};

}  // namespace pelmora
