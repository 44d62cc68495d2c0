// The players' program, which ends once the window has shown a picture of the title.
#include <cstdlib>

#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "app/shell/startup_title_page.h"
#include "app/shell/window_main.h"
#include "engine/graphic.h"

using namespace pelmora;

namespace {

// A part of the page, so it is not drawn while the page is transparent.
struct Witness final : engine::Graphic {
    void Draw(engine::Painter&) override { IsDrawn = true; }
    bool IsDrawn = false;
};

struct TitleWatch final : engine::Component {
    void Step() override {
        if (_witness && _witness->IsDrawn) std::_Exit(0);
    }
    void LateStep() override {
        auto* title = dynamic_cast<StartupTitlePage*>(MainScene::Current()->GroupNavigator.CurrentPage());
        if (title && !_witness) _witness = &title->Object().AddComponent<Witness>();
    }

private:
    Witness* _witness = nullptr;
};

}  // namespace

int main() {
    RunInWindow([](Program& program) { program.Engine().World().AddComponent<TitleWatch>(); });
    return 1;
}
