#pragma once
#include "app/dungeonpage/dungeon_group_model.h"
#include "navigation/page_view.h"
#include "ui/view.h"

namespace pelmora {

class MainSystem;
struct DungeonResultData;

// Plays what its model asks for. The run has the whole canvas below the page's dialogs.
class DungeonPage final : public View<DungeonGroupModel, PageViewBase>, public INonrecyclablePage {
public:
    DungeonPage();
    ~DungeonPage() override;

    Task<HomeGroupModelParameter> AwaitReturn(CancellationToken token);
    const MainSystem* Run() const { return _mainSystem.get(); }

protected:
    void Bind(DungeonGroupModel& model) override;
    void Step() override;
    void OnDestroyInternal() override;

private:
    MainSystem& SetStage();  // for another run
    Routine ExecuteIterator(std::shared_ptr<DungeonPageModel> model);
    Routine ExecuteDungeonIterator(std::shared_ptr<DungeonPageModel> model);
    Routine DungeonEndProcessingIterator(std::shared_ptr<DungeonPageModel> model, DungeonResultData data);
    std::unique_ptr<MainSystem> _mainSystem;
    engine::Handle<engine::SceneObject> _stage;
    std::optional<HomeGroupModelParameter> _return;
};

}  // namespace pelmora
