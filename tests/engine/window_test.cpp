#include <gtest/gtest.h>
#include <SDL.h>

#include "engine/device.h"
#include "engine/events.h"
#include "engine/graphic.h"
#include "engine/input.h"
#include "engine/window_events.h"

namespace pelmora::engine {
namespace {

struct Clicks : Component, IPointerClick {
    void OnPointerClick(PointerEvent& e) override { places.push_back(e.Position); }
    std::vector<Vec2> places;
};

TEST(Window, MouseTouchAndKeysArriveWhereTheyWereMade) {
    Engine engine;
    Screen screen(engine, {.hidden = true});
    WindowEvents events(engine, screen);
    auto& clicks = engine.Canvas().AddComponent<Clicks>();
    engine.Canvas().AddComponent<Image>();
    const auto push = [](auto fill) {
        SDL_Event e{};
        fill(e);
        SDL_PushEvent(&e);
    };
    const auto tick = [&] {
        events.Pump();
        engine.Tick();
    };
    for (const auto type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP})
        push(
            [&](SDL_Event& e) { e.type = type, e.button.button = SDL_BUTTON_LEFT, e.button.x = 360, e.button.y = 40; });
    for (int i = 0; i < 3; i++) tick();
    for (const auto type : {SDL_FINGERDOWN, SDL_FINGERUP})
        push([&](SDL_Event& e) { e.type = type, e.tfinger.x = .25f, e.tfinger.y = .5f; });
    push([](SDL_Event& e) { e.type = SDL_KEYDOWN, e.key.keysym.sym = SDLK_x; });
    tick();
    for (int i = 0; i < 4; i++) tick();
    EXPECT_EQ(clicks.places, (std::vector<Vec2>{{0, 600}, {-180, 0}}));
    EXPECT_TRUE(engine.Input().IsHeld(Control::X));
    push([](SDL_Event& e) { e.type = SDL_WINDOWEVENT, e.window.event = SDL_WINDOWEVENT_FOCUS_LOST; });
    tick();
    EXPECT_FALSE(engine.Input().IsHeld(Control::X));
    push([](SDL_Event& e) { e.type = SDL_QUIT; });
    tick();
    EXPECT_TRUE(engine.Device().IsQuitting());
}

TEST(Device, OpensOnlyAddressesOfTheWeb) {
    Device device;
    for (const char* url : {"file:///etc/passwd", "javascript:alert(1)", "xdg-open", "-h", ""})
        EXPECT_FALSE(device.OpenUrl(url)) << url;
    EXPECT_TRUE(device.OpenUrl("https://example.com/?a=$(b)"));
    EXPECT_TRUE(device.OpenUrl("mailto:rusk@example.com"));
}

}  // namespace
}  // namespace pelmora::engine
