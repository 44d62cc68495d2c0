#pragma once
#include "dungeon/core/run/dungeon_page_model.h"
#include "navigation/page_view.h"
#include "ui/view.h"

namespace pelmora {

class MainSystem;
struct DungeonResultData;

// Plays what its model asks for. The run has the whole canvas below the page's dialogs.
class DungeonPage final : public View<DungeonPageModel, PageViewBase>, public INonrecyclablePage {
public:
    DungeonPage();
    ~DungeonPage() override;

    Task<> AwaitReturn(CancellationToken token);  // until the run has ended and its result was read
    const MainSystem* Run() const { return _mainSystem.get(); }

protected:
    void Bind(DungeonPageModel& model) override;
    void Step() override;
    void OnDestroyInternal() override;

private:
    MainSystem& SetStage();  // for another run
    Routine ExecuteIterator(std::shared_ptr<DungeonPageModel> model);
    Routine DungeonEndProcessingIterator(std::shared_ptr<DungeonPageModel> model, DungeonResultData data);
    std::unique_ptr<MainSystem> _mainSystem;
    engine::Handle<engine::SceneObject> _stage;
    Property<bool> _isOver;
};

}  // namespace pelmora
