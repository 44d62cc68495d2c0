#include "engine/tweens.h"

#include <gtest/gtest.h>

#include "engine/scene_helpers.h"
#include "engine/task_helper.h"
#include "tasks/combinators.h"

namespace pelmora::engine {
namespace {

TEST(Tweens, CarryThingsToTheirPlaces) {
    Engine engine;
    auto& sprite = engine.World().AddChild("sprite");
    auto& panel = engine.Canvas().AddChild("panel");
    panel.AddComponent<RectTransform>();
    const auto moved = TweenPositionAsync(sprite, {6, 0, 2}, 0.1f), slid = BringInAsync(panel, 300);
    EXPECT_EQ(panel.Rect()->AnchoredPosition().x, 300);
    const auto grown = TweenScaleAsync(panel, {4, 4}, {2, 2}, 0.1f);
    for (int i = 0; i < 3; i++) engine.Tick();
    EXPECT_NEAR(sprite.LocalPosition().x, 3, 1e-4);
    EXPECT_NEAR(panel.LocalScale().x, 3, 1e-4);
    for (int i = 0; i < 10; i++) engine.Tick();
    EXPECT_EQ(sprite.LocalPosition(), Vec3(6, 0, 2));
    EXPECT_EQ(panel.Rect()->AnchoredPosition().x, 0);
    EXPECT_TRUE(moved.IsCompleted() && slid.IsCompleted());
}

TEST(Tweens, EndCancelledWithTheirObject) {
    Engine engine;
    auto& panel = engine.Canvas().AddChild("panel");
    auto& group = panel.AddComponent<CanvasGroup>();
    EXPECT_EQ(FadeAsync(group, 0.5f, 0).Status(), TaskStatus::Completed);
    EXPECT_EQ(group.Alpha, 0.5f);
    int steps = 0;
    const auto count = [](int& s) -> Routine {
        for (;; s++) co_await NextFrame();
    };
    const auto fade = FadeAsync(group, 1, 1), move = TweenPositionAsync(panel, {1, 1}, 1), wait = Delay(1, panel),
               routine = StartCoroutine(count(steps), panel);
    const auto handler = OnSuccess(DelayFrame(3), WhileExists(panel, [&] { steps = 100; }));
    engine.Tick();
    panel.Destroy();
    for (int i = 0; i < 5; i++) engine.Tick();
    EXPECT_EQ(steps, 1);
    for (const auto& task : {fade, move, wait, routine, handler, FadeAsync(nullptr, 1, 1)})
        EXPECT_TRUE(task.IsCanceled());
}

TEST(SceneHelpers, AWaitEndsEarlyOnlyWithItsObjectOrItsToken) {
    Engine engine;
    auto& object = engine.World().AddChild("object");
    CancellationTokenSource source;
    const auto start = [](Until wait) { return pelmora::StartCoroutine([](Until w) -> Routine { co_await w; }(wait)); };
    const auto plain = start(WaitSeconds(0.1f)), bound = start(WaitFrame(6, object)),
               cancelled = start(WaitFrame(6, {}, source.Token()));
    engine.Tick();
    EXPECT_FALSE(plain.IsCompleted() || bound.IsCompleted() || cancelled.IsCompleted());
    object.Destroy();
    source.Cancel();
    for (int i = 0; i < 4; i++) engine.Tick();
    EXPECT_EQ(bound.Status(), TaskStatus::Completed);
    EXPECT_EQ(cancelled.Status(), TaskStatus::Completed);
    EXPECT_FALSE(plain.IsCompleted());
    engine.Tick();
    EXPECT_TRUE(plain.IsCompleted());
}

TEST(SceneHelpers, WaitsOnThingsThatComeAndKeysThatGo) {
    Engine engine;
    auto& parent = engine.World().AddChild("parent");
    const auto child = FindChildAsync(parent, "late");
    engine.Tick();
    EXPECT_FALSE(child.IsCompleted());
    parent.AddChild("late").SetActive(false);
    engine.Tick();
    EXPECT_EQ(child.Result()->Name(), "late");
    EXPECT_EQ(DumpHierarchy(engine), "World\n  parent\n    late\nCanvas\n");

    int asked = 0, told = 0;
    const auto back = KeyHandler(engine.Input(), Control::Escape, [&] { return ++asked > 1; });
    engine.Updatables().Add(back);
    const auto press = [&] {
        engine.Input().Set(Control::Escape, 1);
        engine.Tick();
        engine.Input().Set(Control::Escape, 0);
        engine.Tick();
    };
    press();
    EXPECT_EQ(asked, 0);  // nobody listens
    const auto s = back->Happened().Subscribe([&] { told++; });
    press();
    press();
    EXPECT_EQ(asked * 10 + told, 21);
}

TEST(Tweens, AnimatorStatesPlayBothWaysAndJumpToTheirEndWhenCancelled) {
    Engine engine;
    auto& panel = engine.Canvas().AddChild("panel");
    const float& alpha = panel.AddComponent<CanvasGroup>().Alpha;
    const Track appear{.From = {0, 0}, .To = {1, 1}, .Shape = Curve::Linear};
    auto& animator =
        panel.AddComponent<Animator>(std::vector<AnimatorState>{{.Name = "Show", .Length = 1, .Tracks = {appear}}});
    engine.Tick();
    for (const bool isForward : {true, false})
        for (const bool cancels : {true, false}) {
            CancellationTokenSource source;
            const auto play = PlayAsync(animator, "", isForward, source.Token());
            EXPECT_EQ(alpha, isForward ? 0 : 1);
            for (int i = 0; i < 15; i++) engine.Tick();
            EXPECT_NEAR(alpha, isForward ? .25f : .75f, 1e-3f);
            EXPECT_FALSE(play.IsCompleted());
            if (cancels) source.Cancel();
            for (int i = 0; i < (cancels ? 1 : 46); i++) engine.Tick();
            EXPECT_EQ(alpha, isForward ? 1 : 0);
            EXPECT_EQ(play.Status(), TaskStatus::Completed);
        }
    const auto play = PlayAsync(animator, "Show");
    panel.Destroy();
    engine.Tick();
    EXPECT_EQ(play.Status(), TaskStatus::Completed);
}

struct Lighthouse final : SingletonBehaviour<Lighthouse> {
    void AwakeInternal() override { throw std::runtime_error("as wanted"); }
};

TEST(SceneHelpers, OnlyTheFirstOfASingletonWakes) {
    Engine engine;
    int woken = 0;
    const auto errors = engine.UnhandledException().Subscribe([&](const auto&) { woken++; });
    auto& first = Lighthouse::Instance(engine);
    EXPECT_EQ(first.Object().Name(), "Lighthouse Singleton");
    EXPECT_FALSE(engine.Canvas().AddComponent<Lighthouse>().IsEnabled());
    EXPECT_EQ(&Lighthouse::Instance(engine), &first);
    EXPECT_EQ(woken, 1);
}

}  // namespace
}  // namespace pelmora::engine
