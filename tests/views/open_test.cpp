// Whatever a view lacks (its template, a part, a sprite, a text in some language) or cuts off is found here.
#include <gtest/gtest.h>

#include <filesystem>

#include "app/shell/main_scene.h"
#include "engine/graphic.h"
#include "engine/sight.h"
#include "tasks/errors.h"
#include "ui/view_registry.h"

namespace pelmora {
namespace {

TEST(Views, OpenInEveryLanguage) {
    const std::string data = testing::TempDir() + "pelmora_views";
    for (const auto language : {LanguageCode::Ja, LanguageCode::En, LanguageCode::Zht}) {
        // Each language starts with an empty data folder, so nothing that the previous engine
        // stored can influence the next.
        std::filesystem::remove_all(data);
        engine::Engine engine(
            {.dataFolder = data, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"});
        auto& scene = MainScene::Create(engine);
        (void)scene.LocalizationManager.LoadMastersAsync(language);
        // Captured by reference, so a message names the view that is open when the failure occurs,
        // even if the error only surfaces in a tick.
        std::string_view path;
        const auto where = [&] { return std::string(path) + " in language " + std::to_string(int(language)); };
        const auto failures = engine.UnhandledException().Subscribe(
            [&](std::exception_ptr error) { ADD_FAILURE() << where() << ": " << ToStringRecursive(error); });
        for (const auto& view : RegisteredViews()) {
            path = view.Template;
            try {
                auto& object = CreateView(path, engine.Canvas());
                engine.Tick();
                engine.Tick();
                for (auto* group : object.GetComponentsInChildren<engine::CanvasGroup>())
                    group->Alpha = 1;  // not faded in yet
                for (const auto& text : engine::SeenTexts(engine))
                    EXPECT_FALSE(text.IsCut) << where() << " cuts \"" << text.Words << "\"";
                object.Destroy();
            } catch (const std::exception& e) {
                ADD_FAILURE() << where() << ": " << e.what();
            }
            // One more tick while the path still names this view, so that an error which follows
            // its destruction is reported under the right name.
            engine.Tick();
        }
    }
    // Without this check an empty registry would pass, since the loop above would have nothing to
    // open.
    EXPECT_FALSE(RegisteredViews().empty());
    std::filesystem::remove_all(data);
}

}  // namespace
}  // namespace pelmora
