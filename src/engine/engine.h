// One running program: its clock, its scene tree, and the tick that advances all of it.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene.h"
#include "tasks/scheduler.h"

namespace pelmora::engine {

class Assets;
class Fonts;

constexpr Vec2 kCanvasSize{720, 1280};

struct EngineOptions {
    DateTime start;            // what the clock shows at tick 0
    std::string dataFolder;    // the app's persistent data
    std::string assetFolder;   // the installed asset bundles
};

class Engine final : public Scheduler {
public:
    explicit Engine(EngineOptions options = {});
    ~Engine();

    static Engine& Current() { return static_cast<Engine&>(Scheduler::Current()); }
    const EngineOptions& Options() const { return _options; }

    void Tick();

    SceneObject& World() { return *_world; }    // sprites, in the world's units
    SceneObject& Canvas() { return *_canvas; }  // the user interface: 720 x 1280, its origin in the middle

    engine::Assets& Assets();
    engine::Fonts& Fonts();

    // The first active component of a type (or interface), canvas before world, in tree order.
    template <class T>
    T* FindFirst() const {
        if (auto* found = _canvas->GetComponentInChildren<T>()) return found;
        return _world->GetComponentInChildren<T>();
    }

private:
    friend SceneObject;
    friend RectTransform;
    void StepComponents();
    void LateStepComponents();
    void Layout();
    void Sweep();

    EngineOptions _options;
    std::unique_ptr<engine::Assets> _assets;  // opened when first asked for
    std::unique_ptr<engine::Fonts> _fonts;
    std::vector<Handle<Component>> _running;  // awake and enabled, in the order in which they became so
    std::vector<SceneObject*> _dead;
    std::vector<std::unique_ptr<Component>> _removed;
    std::vector<Handle<RectTransform>> _rects;
    std::unique_ptr<SceneObject> _world, _canvas;
};

}  // namespace pelmora::engine
