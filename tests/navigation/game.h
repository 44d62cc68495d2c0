// The whole game on pages of the test's own, whose templates are written here.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "app/shell/main_scene.h"
#include "engine/device.h"
#include "engine/templates.h"
#include "navigation/pages_navigator.h"

namespace pelmora {

struct TestPage : PageViewBase, INonrecyclablePage {};
struct FirstPage final : TestPage {};
struct SecondPage final : TestPage {};

inline std::string NameOf(const PageViewBase* page) {
    return page ? ShortName(typeid(*page)) : "-";
}

struct Game {
    explicit Game(std::string debugScene = "", std::optional<int> pageState = {});
    ~Game();
    void Wait(int ticks = 30) {
        while (ticks-- > 0) Engine.Tick();
    }
    void Write(const std::string& view, const std::string& xml) {
        const std::filesystem::path file = folder + "/views/" + view + ".xml";
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << xml;
    }
    void Press(engine::Control control, int ticks = 1) {
        Engine.Input().Set(control, 1);
        Wait(ticks);
        Engine.Input().Set(control, 0);
        Wait(1);
    }
    void Tap(const engine::SceneObject& object) {
        for (const auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
            Engine.Input().SetTouch(1, phase, object.Rect()->WorldRect().Center());
            Wait(1);
        }
    }
    PageViewBase* Page() { return Scene->GroupNavigator.CurrentPage(); }

    const std::string folder = testing::TempDir() + testing::UnitTest::GetInstance()->current_test_info()->name();
    engine::Engine Engine{
        {.dataFolder = folder, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene* Scene = nullptr;
};

}  // namespace pelmora
