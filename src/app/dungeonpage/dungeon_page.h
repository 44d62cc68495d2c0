#pragma once
#include "app/dungeonpage/dungeon_group_model.h"
#include "navigation/page_view.h"
#include "ui/view.h"

namespace pelmora {

class MainSystem;
struct DungeonMaster;
struct DungeonResult;

// Plays what its model asks for. The run has the whole canvas below the page's dialogs.
class DungeonPage final : public View<DungeonGroupModel, PageViewBase>, public INonrecyclablePage {
public:
    DungeonPage();
    ~DungeonPage() override;

    Task<HomeGroupModelParameter> AwaitReturn(CancellationToken token);
    MainSystem* Run() const { return _mainSystem.get(); }

protected:
    void Bind(DungeonGroupModel& group) override;
    void StartInternal() override;
    void Step() override;
    void OnDestroyInternal() override;

private:
    GameModel& Game() const { return ViewModel()->Game; }
    MainSystem& SetStage();  // a new one for each run or replay
    Routine ExecuteIterator();
    RoutineOf<std::optional<DungeonResultData>> ExecuteDungeonIterator();  // nothing: the run was suspended
    Routine ExecuteReplayIterator(AdventureResult result);                 // from its file
    Routine ExecuteReplayIterator(AdventureResult result, DungeonReplayData replay);

    // ── the end of a run (dungeon_page_end.cpp)
    RoutineOf<std::optional<AdventureResult>> DungeonEndProcessingIterator(DungeonResultData data);
    Routine TakeInIterator(DungeonResultData data, DungeonResult result, const DungeonMaster& dungeon);
    Task<> SaveReplayDataAsync(const AdventureResult& result, const DungeonReplayData& replay);
    Routine ExecuteAdventureResultReplayLoop(AdventureResult result, const DungeonMaster& dungeon,
                                             std::optional<DungeonReplayData> replay);

    Part<> _backdrop{this, "backdrop"};
    std::shared_ptr<DungeonPageModel> _model;
    std::unique_ptr<MainSystem> _mainSystem;
    engine::Handle<engine::SceneObject> _stage;
    std::optional<HomeGroupModelParameter> _return;
};

}  // namespace pelmora
