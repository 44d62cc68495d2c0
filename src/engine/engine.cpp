#include "engine/engine.h"

#include <algorithm>

namespace pelmora::engine {

Engine::Engine(EngineOptions options)
    : Scheduler(options.start),
      _options(std::move(options)),
      _world(std::make_unique<SceneObject>(*this, "World")),
      _canvas(std::make_unique<SceneObject>(*this, "Canvas")) {
    _canvas->AddComponent<RectTransform>().SetSizeDelta(kCanvasSize);
}

Engine::~Engine() {
    Stop();
    _canvas->Destroy();
    _world->Destroy();
    Sweep();
}

// The order of everything that happens in a sixtieth of a second.
void Engine::Tick() {
    BeginFrame();
    Queue().Update();
    StepComponents();
    Updatables().Update();
    Routines().Tick();
    LateStepComponents();
    Layout();
    Sweep();
}

void Engine::StepComponents() {
    std::erase_if(_running, [](const auto& c) { return !c || (!c->_running && std::exchange(c->_listed, false)); });
    const auto count = _running.size();
    for (std::size_t i = 0; i < count; i++) {
        auto* c = _running[i].Get();
        if (!c || !c->_running) continue;
        if (!c->_started) {
            c->_started = true;
            c->Start();
        }
        if (c->_running) c->Step();
    }
}

void Engine::LateStepComponents() {
    const auto count = _running.size();
    for (std::size_t i = 0; i < count; i++)
        if (auto* c = _running[i].Get(); c && c->_running && c->_started) c->LateStep();
}

void Engine::Layout() {
    std::erase_if(_rects, [](const auto& r) { return !r; });
    for (std::size_t i = 0; i < _rects.size(); i++) {
        auto* rect = _rects[i].Get();
        if (!rect || !rect->Object().IsActive()) continue;
        if (const Vec2 size = rect->Size(); size != rect->_toldSize) {
            rect->_toldSize = size;
            rect->_sizeChanged.OnNext();
        }
    }
}

void Engine::Sweep() {
    // All are taken out before any is freed: a parent may be listed before its child.
    std::vector<std::unique_ptr<SceneObject>> graves;
    for (auto* object : std::exchange(_dead, {})) {
        auto& all = object->_parent->_children;
        const auto it = std::find_if(all.begin(), all.end(), [&](const auto& o) { return o.get() == object; });
        graves.push_back(std::move(*it));
        all.erase(it);
    }
    _removed.clear();
}

}  // namespace pelmora::engine
