#include "app/shell/startup_navigator.h"

#include "app/dungeonpage/dungeon_navigator.h"
#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "texts/term_definition.h"
#include "ui/buttons.h"
#include "ui/view.h"

namespace pelmora {

class StartupTitlePage final : public View<StartupGroupModel, PageViewBase>, public INonrecyclablePage {
    Part<CommonButton> _start{this, "start"};
    Part<engine::Text> _version{this, "version"};

    void Bind(StartupGroupModel&) override {
        _version->SetText("Ver " + std::string(kVersion));
        OnClick(_start, [this] { GameStart(); });
        Play(*this, GetPlayList(Musics::BgmTitle));
    }
    // Straight into the first dungeon, until there is a home to come from.
    void GameStart() {
        const auto& masters = *MainScene::Current()->GameModel.Masters();
        NavigateTo(TransitionKey("Dungeon", DungeonGroupModel::CreateModelForFirstDungeon(masters)));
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
