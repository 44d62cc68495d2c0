#include "app/shell/main_scene.h"

#include "engine/device.h"
#include "engine/templates.h"
#include "texts/localization_image.h"

namespace pelmora {

namespace {
MainScene* current = nullptr;

std::shared_ptr<IStorage> Folder(const engine::Engine& engine) {
    return std::make_shared<LocalFolderStorage>(engine.Options().dataFolder);
}
}  // namespace

MainScene::MainScene(engine::Engine& engine)
    : GameModel(Folder(engine), Folder(engine)->OpenFolder("Cache")),
      LocalizationManager(GameModel, engine.Device().SystemLanguage()) {
    MakeCurrent();
    // What views may write: text="@Common.Cancel", and pictures that each language has for itself.
    engine.Templates().FindText = [this](std::string_view key) -> std::optional<std::string> {
        const auto* masters = GameModel.Masters();
        const auto* term = masters ? masters->GetTermDefinition(key) : nullptr;
        return term ? std::optional(term->DisplayTerm) : std::nullopt;
    };
    engine.Templates().Add("localized", [](engine::Element& e) {
        auto& image = e.Object.AddComponent<LocalizationImage>();
        image.Ja = e.Sprite("ja"), image.En = e.Sprite("en"), image.Zht = e.Sprite("zht");
    });
}
MainScene::~MainScene() {
    if (current == this) current = nullptr;
}

MainScene* MainScene::Current() {
    return current;
}
void MainScene::MakeCurrent() {
    current = this;
}

}  // namespace pelmora
