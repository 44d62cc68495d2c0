#include "game.h"
#include "ui/view_registry.h"

namespace pelmora {
namespace {

// A template, part, picture or text that is missing says so when the view opens; a text that is too long doesn't.
TEST(EveryView, OpensInEveryLanguageWithAllItsWordsInSight) {
    Game game;
    std::string wrong;
    const auto failures = game.Engine.UnhandledException().Subscribe([&](std::exception_ptr error) { wrong += ToStringRecursive(error); });
    for (const auto language : {LanguageCode::Ja, LanguageCode::En, LanguageCode::Zht}) {
        (void)game.Scene->LocalizationManager.LoadMastersAsync(language);
        for (const auto& entry : RegisteredViews()) {
            try {
                auto& view = CreateView(entry.Template, game.Scene->UpperPanel());
                game.Wait(2);
                for (const auto* text : view.GetComponentsInChildren<engine::Text>(true)) {
                    const auto needed = text->Layout().size, given = text->Object().Rect()->Size();
                    if (needed.x > given.x + 1 || needed.y > given.y + 1)
                        wrong += std::string(entry.Template) + " has no room for \"" + text->GetText() + "\"\n";
                }
                view.Destroy();
            } catch (const std::exception& e) {
                wrong += std::string(e.what()) + "\n";
            }
        }
    }
    EXPECT_EQ(wrong, "");
}

}  // namespace
}  // namespace pelmora
