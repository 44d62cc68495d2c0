#include "game.h"

#include "ui/view_registry.h"

namespace pelmora {

REGISTER_VIEW(FirstPage, "Pages/FirstPage");
REGISTER_VIEW(SecondPage, "Pages/SecondPage");

Game::Game(std::string debugScene, std::optional<int> pageState) {
    std::filesystem::remove_all(folder);
    Write("Pages/FirstPage", R"(<group with="canvas-group"/>)");
    Write("Pages/SecondPage", R"(<group with="canvas-group"/>)");
    Engine.Templates().AddFolder(folder + "/views");
    Scene = &MainScene::Create(Engine, "en", [](MainScene&, PageGroupNavigator& navigator) {
        using TestNavigator = PagesNavigator<FirstPage, SecondPage>;
        for (const auto* group : {"One", "Two"})
            navigator.Add(PageGroupItem::Item<TestNavigator>(group, [] { return std::make_shared<BindableBase>(); }));
    });
    Scene->DebugSceneName = std::move(debugScene);
    Scene->DebugPageState = pageState;
    Wait();
}
Game::~Game() {
    std::filesystem::remove_all(folder);
}

}  // namespace pelmora
