// A run through the game's own dungeons, from the entrance to its end, played by commands alone. Questions are agreed
// to.
//     WholeRun run(Masters(), 2, 5);
//     while (run.IsAsked()) run.Do({PlayerActType::Move, *run.WayTo(run.Sys.Floor().StairsLoc())});
#pragma once
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/main_system.h"
#include "engine/engine.h"

namespace pelmora {

class WholeRun {
public:
    WholeRun(const MasterRepository& masters, int32_t dungeonId, uint32_t seed, int32_t floor = 1,
             DramaManager* dramas = nullptr)
        : Sys(masters, nullptr, Engine.World()) {
        Sys.Msg().Localize = [](std::string_view term, std::initializer_list<FormatArg>) { return std::string(term); };
        auto model = std::make_shared<DungeonPageModel>();
        model->SelectedDungeonMasterId = dungeonId;
        model->SelectedCharacterMasterId = masters.Characters()[0].Id;
        model->SelectedFloorNumber = floor;
        model->Seed = seed;
        model->DramaManager = dramas;
        End = Sys.StartDungeonAsync(model);
        Idle();
    }

    bool IsAsked() const { return Sys.State() == GameState::WaitInput; }  // false: the run has ended
    void Do(const PlayerActRecord& command) {
        Sys.Execute(command);
        Idle();
    }
    void Idle() {
        for (int left = 120 * kTicksPerSecond; !End.IsCompleted(); left--) {
            if (IsAsked()) return;
            if (left == 0) throw std::runtime_error("nothing goes on in state " + std::to_string(int(Sys.State())));
            Tick();
        }
        End.Result();  // throws what has ended it before its time
    }
    void Tick() {
        Engine.Tick();
        Sys.Tick();
    }

    // The first step towards a cell, whoever stands in the way.
    std::optional<Dir> WayTo(Loc goal) const {
        PathFinderMap map(Sys.Floor());
        const Loc from = Sys.Player().Loc();
        const auto path =
            AStarPathFinder(10000, true).GetReversalPath(from.ToGraphPosition(), goal.ToGraphPosition(), map);
        if (path.size() < 2) return {};
        return from.Toward(Loc::FromGraphPosition(path[path.size() - 2]));
    }

    engine::Engine Engine;
    MainSystem Sys;
    Task<> End;
};

}  // namespace pelmora
