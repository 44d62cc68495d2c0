#include "app/dungeonpage/dungeon_page.h"

#include "app/dungeonpage/page_dialogs.h"
#include "app/dungeonpage/run_result_dialog.h"
#include "app/shell/main_scene.h"
#include "dungeon/core/main_system.h"
#include "navigation/dialog_group.h"
#include "tasks/task_helper.h"

namespace pelmora {

REGISTER_VIEW(DungeonPage, "Pages/DungeonPage");

DungeonPage::DungeonPage() = default;
DungeonPage::~DungeonPage() = default;

Task<> DungeonPage::AwaitReturn(CancellationToken token) {
    co_await WaitUntil([this] { return _isOver.Value(); }, token);
    token.ThrowIfCancellationRequested();
}

void DungeonPage::Bind(DungeonPageModel&) {
    StartCoroutine(ExecuteIterator(std::static_pointer_cast<DungeonPageModel>(DataContext())), NavigationToken).FireAndForget();
}

void DungeonPage::Step() {
    if (_mainSystem) _mainSystem->Tick();
}

void DungeonPage::OnDestroyInternal() {
    _mainSystem.reset();
    if (_stage) _stage->Destroy();
    View::OnDestroyInternal();
}

Routine DungeonPage::ExecuteIterator(std::shared_ptr<DungeonPageModel> model) {
    auto& scene = *MainScene::Current();
    _stage = Engine().World().AddChild("Dungeon");
    _mainSystem = std::make_unique<MainSystem>(*scene.GameModel.Masters(), nullptr, *_stage);
    _mainSystem->Audio = &scene.AudioPlayer;
    _mainSystem->Screen = Object();
    _mainSystem->Dialogs = std::make_shared<PageDialogs>();
    _mainSystem->ShowMessageBox = [](std::string text, bool isQuestion) {
        return ShowAsync(GetDialogGroup(), std::move(text),
                         isQuestion ? CommonDialogMode::OkCancel : CommonDialogMode::Ok);
    };
    _mainSystem->Play(SoundEffects::SystemFloorTransition);
    co_await _mainSystem->StartDungeonAsync(model, NavigationToken);
    if (const auto& result = _mainSystem->Result())
        co_await ShowAsync(GetDialogGroup(), std::make_shared<RunResultDialogModel>(*result, _mainSystem->Player()));
    _isOver = true;
}

}  // namespace pelmora
