// What the page group "Dungeon" is to play. Whoever enters the group hands it one:
//     TransitionKey("Dungeon", std::make_shared<DungeonGroupModel>(game, parameter))
#pragma once
#include "masterdata/expedition.h"
#include "savedata/ranking.h"
#include "savedata/replay.h"
#include "tasks/bindable.h"

namespace pelmora {

class GameModel;
struct DungeonGroupModelParameter;
struct DungeonPageModel;

struct DungeonGroupModel : BindableBase {
    enum class ExecMode : int32_t {
        Dungeon = 0,
        DungeonReplay = 1,
        Expedition = 2,
        Opening = 3,
        DungeonReplayFromJson = 4
    };

    explicit DungeonGroupModel(GameModel& game) : Game(game) {}  // for the pending result or the suspended run
    DungeonGroupModel(GameModel& game, const DungeonGroupModelParameter& parameter);  // malformed JSON throws
    DungeonGroupModel(GameModel& game, pelmora::ExpeditionResult result);
    static std::shared_ptr<DungeonGroupModel> CreateModelForOpening(GameModel& game);
    static std::shared_ptr<DungeonGroupModel> CreateModelForTutorial(GameModel& game);

    // The selections, with baggage, equipment and headgear as they are now.
    std::shared_ptr<DungeonPageModel> GetDungeon() const;

    GameModel& Game;
    ExecMode Mode = ExecMode::Dungeon;
    int32_t SelectedDungeonMasterId = 0, SelectedCharacterMasterId = 0, SelectedFloorNumber = 1, PlayerLevel = 1;
    pelmora::ExpeditionResult ExpeditionResult;
    std::optional<pelmora::AdventureResult> AdventureResult;  // the run to replay
    std::optional<pelmora::DungeonReplayData> DungeonReplayData;
};

// The hub's request for a run, a replay or the opening.
struct DungeonGroupModelParameter {
    using Mode = DungeonGroupModel::ExecMode;

    DungeonGroupModelParameter(int32_t dungeonMasterId, int32_t characterMasterId, int32_t floorNumber, int32_t level)
        : DungeonMasterId(dungeonMasterId),
          CharacterMasterId(characterMasterId),
          SelectedFloorNumber(floorNumber),
          PlayerLevel(level) {}
    explicit DungeonGroupModelParameter(Mode mode = Mode::Dungeon) : ExecMode(mode) {}
    explicit DungeonGroupModelParameter(pelmora::AdventureResult result)
        : AdventureResult(std::move(result)), ExecMode(Mode::DungeonReplay) {}
    explicit DungeonGroupModelParameter(std::string replayJson)
        : DungeonReplayDataJson(std::move(replayJson)), ExecMode(Mode::DungeonReplayFromJson) {}

    int32_t DungeonMasterId = 0, CharacterMasterId = 0, SelectedFloorNumber = 1, PlayerLevel = 1;
    std::optional<pelmora::AdventureResult> AdventureResult;
    std::string DungeonReplayDataJson;
    Mode ExecMode = Mode::Dungeon;
};

// The dungeon page's result: where the player goes next.
struct HomeGroupModelParameter {
    enum class Navigation : int32_t { Title = 0, Home = 1, Tutorial = 2 };
    Navigation NavigationType = Navigation::Home;
    std::optional<pelmora::AdventureResult> AdventureResult;  // of the run that has just ended
};

}  // namespace pelmora
