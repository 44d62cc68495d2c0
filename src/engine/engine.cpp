#include "engine/engine.h"

#include <algorithm>

#include "engine/assets.h"
#include "engine/device.h"
#include "engine/events.h"
#include "engine/input.h"
#include "engine/templates.h"
#include "engine/text.h"

namespace pelmora::engine {

namespace {
// A failing action does not stop the others. One that keeps failing is reported once.
template <class Action>
void Guarded(const Scheduler& scheduler, uint8_t& failing, uint8_t bit, Action action) {
    try {
        action();
        failing &= ~bit;
    } catch (const Cancelled&) {
    } catch (...) {
        if (!(std::exchange(failing, failing | bit) & bit))
            scheduler.ReportUnhandledException(std::current_exception());
    }
}
}  // namespace

Engine::Engine(EngineOptions options)
    : Scheduler(options.start),
      _options(std::move(options)),
      _device(std::make_unique<engine::Device>(_options.hasWindow)),
      _input(std::make_unique<engine::Input>()),
      _world(std::make_unique<SceneObject>(*this, "World")),
      _canvas(std::make_unique<SceneObject>(*this, "Canvas")),
      _events(std::make_unique<EventSystem>(*_canvas, *_input)) {
    _canvas->AddComponent<RectTransform>().SetSizeDelta(kCanvasSize);
}

Engine::~Engine() {
    Stop();
    _canvas->Destroy();
    _world->Destroy();
    Sweep();
}

DateTime Engine::Date() const {
    const int64_t ticks = (_options.calendar ? _options.calendar() : Now()).Ticks;
    return {ticks - ticks % TimeSpan::kTicksPerMillisecond};
}

Assets& Engine::Assets() {
    if (!_assets) _assets = std::make_unique<engine::Assets>(_options.assetFolder);
    return *_assets;
}

Fonts& Engine::Fonts() {
    if (!_fonts) _fonts = std::make_unique<engine::Fonts>();
    return *_fonts;
}

Templates& Engine::Templates() {
    if (!_templates) {
        _templates = std::make_unique<engine::Templates>(_options.viewFolder);
        _templates->FindSprite = [this](std::string_view name) { return Assets().Sprite(name); };
    }
    return *_templates;
}

// The order of everything that happens in a sixtieth of a second. Figures need no step of their own: they read their
// frame off the clock.
void Engine::Tick() {
    BeginFrame();
    _input->Tick();
    _events->Tick();
    Queue().Update();
    StartComponents();
    RunComponents<&Component::Step>(_stepping, Component::kStep);
    Updatables().Update();
    if (MainScene) Guarded(*this, _mainSceneFails, 1, MainScene);
    Routines().Tick();
    RunComponents<&Component::LateStep>(_lateStepping, Component::kLateStep);
    Layout();
    Sweep();
}

// Puts a component that runs into the lists that call it; it leaves them by itself.
void Engine::Schedule(Component& c) {
    const auto join = [&](std::vector<Component*>& list, uint8_t bit) {
        if (c._listed & bit) return;
        c._listed |= bit;
        list.push_back(&c);
    };
    if (!c._started) return join(_starting, Component::kStart);
    if (c._hooks & Component::kStep) join(_stepping, Component::kStep);
    if (c._hooks & Component::kLateStep) join(_lateStepping, Component::kLateStep);
}

void Engine::StartComponents() {
    if (_starting.empty()) return;
    for (auto* c : std::exchange(_starting, {})) {  // what they add starts in the next tick
        c->_listed &= ~Component::kStart;
        Start(*c);
    }
}

void Engine::StartNow(const SceneObject& object) {
    for (auto* c : object.GetComponentsInChildren<Component>()) Start(*c);
}

void Engine::Start(Component& c) {
    if (!c._running || std::exchange(c._started, true)) return;
    Guarded(*this, c._failing, Component::kStart, [&] { c.Start(); });
    if (c._running) Schedule(c);
}

template <auto Hook>
void Engine::RunComponents(std::vector<Component*>& list, uint8_t bit) {
    const auto count = list.size();
    bool gone = false;
    for (std::size_t i = 0; i < count; i++) {
        Component* c = list[i];
        if (c->_running) Guarded(*this, c->_failing, bit, [&] { (c->*Hook)(); });
        if (c->_running && c->_hooks & bit) continue;
        c->_listed &= ~bit;
        list[i] = nullptr;
        gone = true;
    }
    if (gone) std::erase(list, nullptr);
}

void Engine::Sweep() {
    if (_dead.empty() && _removed.empty()) return;
    for (auto* list : {&_starting, &_stepping, &_lateStepping})
        std::erase_if(*list, [](const Component* c) { return !c->_life.IsAlive(); });
    // All are taken out before any is freed: a parent may be listed before its child.
    std::vector<std::unique_ptr<SceneObject>> graves;
    for (auto* object : std::exchange(_dead, {})) {
        auto& all = object->_parent->_children;
        const auto it = std::find_if(all.begin(), all.end(), [&](const auto& o) { return o.get() == object; });
        graves.push_back(std::move(*it));
        all.erase(it);
    }
    const auto removed = std::exchange(_removed, {});  // who waited for one of them may go on now and remove others
}

}  // namespace pelmora::engine
