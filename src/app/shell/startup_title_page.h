#pragma once
#include "app/shell/startup_navigator.h"
#include "navigation/page_view.h"
#include "ui/buttons.h"
#include "ui/view.h"

namespace pelmora {

class DungeonModel;

// The title. It decides where the game goes on when the player presses start.
class StartupTitlePage final : public View<StartupGroupModel, PageViewBase>, public INonrecyclablePage {
public:
    Task<NavigationType> AwaitGameStart() const { return _start.Task(); }

protected:
    void Bind(StartupGroupModel& model) override;
    void OnDisableInternal() override;

private:
    DungeonModel& Runs() const;
    Task<> GameStart();
    Task<std::optional<NavigationType>> DecideAsync();
    Task<> ShowTitleSettingDialogAsync(bool isCloudMenu);
    Task<> DeleteDungeonInterruptionData();
    Task<> MoviePlayLoopAsync();

    Part<CommonButton> _startButton{this, "start"}, _deleteButton{this, "delete"}, _cloudMenuButton{this, "copies"},
        _optionButton{this, "options"}, _movieButton{this, "movie"};
    Part<engine::Text> _version{this, "version"};
    TaskSource<NavigationType> _start;
    bool _isDeciding = false;
};

}  // namespace pelmora
