#include "engine/scene.h"

#include <gtest/gtest.h>

#include "engine/engine.h"

namespace pelmora::engine {
namespace {

struct Recorder : Component {
    explicit Recorder(std::string& log) : log(log) {}
    void Wake() override { log += "wake "; }
    void Enabled() override { log += "on "; }
    void Start() override { log += "start "; }
    void Step() override { log += "step "; }
    void LateStep() override { log += "late "; }
    void Disabled() override { log += "off "; }
    void Destroyed() override { log += "gone "; }
    std::string& log;
};

TEST(Scene, ComponentLivesThroughItsHooksInOrder) {
    Engine engine;
    std::string log;
    auto& parent = engine.World().AddChild("parent");
    auto& object = parent.AddChild("child");
    parent.SetActive(false);
    object.AddComponent<Recorder>(log);
    engine.Tick();
    EXPECT_EQ(log, "");
    parent.SetActive(true);
    engine.Tick();
    EXPECT_EQ(log, "wake on start step late ");
    log.clear();
    parent.SetActive(false);
    engine.Tick();
    parent.SetActive(true);
    engine.Tick();
    parent.Destroy();
    EXPECT_EQ(log, "off on step late off gone ");
}

TEST(Scene, HandlesReadNullAtOnceAndMemoryLastsToTheEndOfTheTick) {
    Engine engine;
    std::string log;
    auto& parent = engine.World().AddChild("parent");
    auto& object = parent.AddChild("child");
    const Handle<SceneObject> handle(object);
    const Handle<Component> component(object.AddComponent<Recorder>(log));
    bool cancelled = false;
    const auto registration = object.CancelOnDestroy().Register([&] { cancelled = true; });
    object.Destroy();
    parent.Destroy();
    EXPECT_FALSE(handle);
    EXPECT_FALSE(component);
    EXPECT_TRUE(cancelled);
    EXPECT_EQ(object.Name(), "child");
    engine.Tick();
    EXPECT_TRUE(engine.World().Children().empty());
}

TEST(Scene, RectanglesFollowTheirAnchors) {
    Engine engine;
    auto& panel = engine.Canvas().AddChild("panel").AddComponent<RectTransform>();
    panel.SetAnchors({0, 0}, {1, 0});
    panel.SetPivot({0.5f, 0});
    panel.SetSizeDelta({-48, 200});
    panel.SetAnchoredPosition({0, 24});
    EXPECT_EQ(panel.WorldRect(), (Rect{-336, -616, 672, 200}));
    auto& button = panel.Object().AddChild("button").AddComponent<RectTransform>();
    button.SetAnchors({1, 1}, {1, 1});
    button.SetPivot({1, 1});
    button.SetSizeDelta({88, 88});
    EXPECT_EQ(button.WorldRect(), (Rect{248, -504, 88, 88}));
    panel.SetSizeDelta({-48, 300});
    EXPECT_EQ(button.WorldRect(), (Rect{248, -404, 88, 88}));
}

}  // namespace
}  // namespace pelmora::engine
