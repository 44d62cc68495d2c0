#include "app/shell/startup_navigator.h"

#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "gamemodels/dungeon_model.h"
#include "texts/term_definition.h"
#include "ui/buttons.h"
#include "ui/view.h"

namespace pelmora {

using Common = TermDefinition::Common;
using Texts = TermDefinition::StartupTitlePage;

class StartupTitlePage final : public View<StartupGroupModel, PageViewBase>, public INonrecyclablePage {
    Part<CommonButton> _start{this, "start"}, _delete{this, "delete"};
    Part<engine::Text> _version{this, "version"};

    void Bind(StartupGroupModel&) override {
        _version->SetText("Ver " + std::string(kVersion));
        OnClick(_start, [this] { GameStart().FireAndForget(); });
        OnClick(_delete, [this] { DeleteDungeonInterruptionData().FireAndForget(); });
        ShowIf(_delete, Runs().HasStoredRun());
        Play(*this, GetPlayList(Musics::BgmTitle));
    }
    static const DungeonModel& Runs() { return *MainScene::Current()->GameModel.DungeonModel; }

    // Where the game goes on. The dungeon's page takes up whatever run is stored, and begins one when there is none:
    // in the first dungeon, until there is a home to come from.
    Task<> GameStart() {
        if (!co_await SettleStoredRun()) co_return;
        NavigateTo(TransitionKey("Dungeon"));
    }

    // False: the player would rather leave it as it is.
    Task<bool> SettleStoredRun() {
        const auto& suspended = Runs().InterruptionManager;
        const auto& result = Runs().DungeonResultManager;
        if (result.Exists()) {  // then the run is over, whatever else is stored
            if (result.Validate() != ValidateResultType::Success) result.SetAside();
            suspended.Delete();
            co_return true;
        }
        if (!suspended.Exists()) co_return true;
        switch (suspended.Validate()) {
            case ValidateResultType::Success:
                co_return co_await ShowAsync(GetDialogGroup(), Texts::ConfirmContinueMessage(),
                                             CommonDialogMode::OkCancel);
            case ValidateResultType::VersionDifference:
                Runs().RescueSuspendedRun();
                co_await ShowAsync(GetDialogGroup(), Texts::VersionOfDungeonInterruptionDataIsDifferent());
                break;
            case ValidateResultType::Error:
                suspended.SetAside();
                co_await ShowAsync(GetDialogGroup(), Texts::SaveDataWasDiscarded());
                break;
        }
        co_return true;
    }

    Task<> DeleteDungeonInterruptionData() {
        if (!co_await ShowAsync(GetDialogGroup(), Common::ExceptionDialogManager_ConfirmDeleteDungeonInterruptionData(),
                                CommonDialogMode::OkCancel,
                                {Common::Cancel(), Common::DeleteDungeonInterruptionDataAndLogout()}))
            co_return;
        Runs().DeleteStoredRun();
        _delete->Object().SetActive(false);
        co_await ShowAsync(GetDialogGroup(), Texts::DeletedSaveDataMessage());
    }
};
REGISTER_VIEW(StartupTitlePage, "Pages/StartupTitlePage");

void StartupNavigator::Initialize() {
    AddState(1, [this](CancellationToken token) {
        return RunAsync<StartupTitlePage>(
            GroupModel,
            [](StartupTitlePage& page) {
                Transition transition;
                transition.Item([&page](CancellationToken left) { return page.AwaitNavigatedTo(left); },
                                [](TransitionKey key) { return key; });
                return transition;
            },
            std::move(token));
    });
}

}  // namespace pelmora
