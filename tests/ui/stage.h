// A small program whose views are written in the test, and a finger to touch them with.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/engine.h"
#include "engine/input.h"
#include "engine/templates.h"
#include "ui/element_kinds.h"
#include "ui/view_registry.h"

namespace pelmora {

struct Stage {
    Stage() : folder(testing::TempDir() + "ui-" + testing::UnitTest::GetInstance()->current_test_info()->name()) {
        std::filesystem::create_directories(folder);
        std::filesystem::copy(SOURCE_DIR "/content/views/parts.xml", folder,
                              std::filesystem::copy_options::overwrite_existing);
        engine::EngineOptions options;
        options.viewFolder = folder;
        engine = std::make_unique<engine::Engine>(options);
        AddElementKinds(engine->Templates());
        engine->Templates().FindSprite = [](std::string_view) {  // looks don't matter here
            auto sprite = std::make_shared<engine::Sprite>();
            sprite->size = {40, 40};
            return sprite;
        };
        failures = engine->UnhandledException().Subscribe([](std::exception_ptr error) {
            try {
                std::rethrow_exception(error);
            } catch (const std::exception& e) {
                ADD_FAILURE() << "nobody handled: " << e.what();
            }
        });
    }
    ~Stage() {
        engine.reset();
        std::filesystem::remove_all(folder);
    }
    void Write(const std::string& name, const std::string& xml) {
        std::filesystem::create_directories(std::filesystem::path(folder + "/" + name).parent_path());
        std::ofstream(folder + "/" + name + ".xml") << xml;
    }
    // Opens a view that is written here.
    engine::SceneObject& Open(const std::string& xml) {
        Write("Page", xml);
        auto& page = CreateView("Page", Canvas());
        Wait();
        return page;
    }
    engine::SceneObject& Canvas() { return engine->Canvas(); }
    engine::SceneObject& Find(const std::string& name) {
        if (auto* found = Canvas().FindDeep(name)) return *found;
        throw std::runtime_error("nothing here is called " + name);
    }
    void Wait(int ticks = 1) {
        while (ticks-- > 0) engine->Tick();
    }

    void Down(engine::Vec2 at) { Touch(engine::TouchPhase::Began, at); }
    void Move(engine::Vec2 to) { Touch(engine::TouchPhase::Moved, to); }
    void Up(engine::Vec2 at) { Touch(engine::TouchPhase::Ended, at); }
    void Tap(engine::Vec2 at, int ticks = 2) {
        Down(at);
        Wait(ticks - 1);
        Up(at);
    }
    void Tap(const engine::SceneObject& object, int ticks = 2) { Tap(object.Rect()->WorldRect().Center(), ticks); }
    void Drag(engine::Vec2 from, engine::Vec2 to, int ticks = 10) {
        Down(from);
        for (int i = 1; i <= ticks; i++) Move(from + (to - from) * (float(i) / float(ticks)));
        Up(to);
    }

    std::string folder;
    std::unique_ptr<engine::Engine> engine;
    Subscription failures;

private:
    void Touch(engine::TouchPhase phase, engine::Vec2 at) {
        engine->Input().SetTouch(1, phase, at);
        engine->Tick();
    }
};

}  // namespace pelmora
