// One running program: its clock, its scene tree, and the tick that advances all of it.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene.h"
#include "tasks/scheduler.h"

namespace pelmora::engine {

class Assets;
class Device;
class EventSystem;
class Fonts;
class Input;
struct Sound;
class Templates;

constexpr Vec2 kCanvasSize{720, 1280};

struct EngineOptions {
    DateTime start;           // what the clock shows at tick 0
    std::string dataFolder;   // the app's persistent data
    std::string assetFolder;  // the installed asset bundles
    std::string viewFolder;   // the templates of views
    bool hasWindow = false;   // false in tests and scripts

    std::function<DateTime()> calendar;  // tells the date; empty: the clock of the ticks does
};

class Engine final : public Scheduler {
public:
    explicit Engine(EngineOptions options = {});
    ~Engine();

    static Engine& Current() { return static_cast<Engine&>(Scheduler::Current()); }
    const EngineOptions& Options() const { return _options; }

    void Tick();

    // For whatever is stored, shown or counted by the day. Unlike Now, which counts ticks and serves waits, it goes on
    // while the game sleeps, and may go back. In whole milliseconds, as files hold it.
    DateTime Date() const;

    SceneObject& World() { return *_world; }    // sprites, in the world's units
    SceneObject& Canvas() { return *_canvas; }  // the user interface: 720 x 1280, its origin in the middle

    engine::Assets& Assets();
    engine::Fonts& Fonts();
    engine::Templates& Templates();
    engine::Input& Input() { return *_input; }
    engine::EventSystem& Events() { return *_events; }
    engine::Device& Device() { return *_device; }
    Subject<std::shared_ptr<const Sound>> SoundBegan;  // for the Speaker

    // Elements start at the beginning of the next tick; what must be complete when this one is drawn starts at once.
    void StartNow(const SceneObject& object);

    // Reports a failure as unhandled and goes on with the tick.
    template <class F>
    void Guard(F action) const {
        try {
            action();
        } catch (...) {
            ReportUnhandledException(std::current_exception());
        }
    }

    std::function<void()> MainScene;  // the scene root's own work, once per tick

    // The first active component of a type (or interface), canvas before world, in tree order.
    template <class T>
    T* FindFirst() const {
        if (auto* found = _canvas->GetComponentInChildren<T>()) return found;
        return _world->GetComponentInChildren<T>();
    }

private:
    friend SceneObject;
    friend RectTransform;
    friend void MarkLayout(const SceneObject& object);
    void Schedule(Component& component);
    void StartComponents();
    void Start(Component& component);
    template <auto Hook>
    void RunComponents(std::vector<Component*>& list, uint8_t bit);
    void Layout();
    void TellSizes(bool mark);
    void Sweep();

    EngineOptions _options;
    uint8_t _mainSceneFails = 0;
    std::unique_ptr<engine::Assets> _assets;  // opened when first asked for
    std::unique_ptr<engine::Fonts> _fonts;
    std::unique_ptr<engine::Templates> _templates;
    std::vector<Component*> _starting, _stepping, _lateStepping;  // only what has something to do there
    std::vector<SceneObject*> _dead;
    std::vector<std::unique_ptr<Component>> _removed;
    std::vector<Handle<RectTransform>> _resized;
    std::vector<Handle<SceneObject>> _unarranged;  // the outermost of nested layout groups
    std::unique_ptr<engine::Device> _device;
    std::unique_ptr<engine::Input> _input;
    std::unique_ptr<SceneObject> _world, _canvas;
    std::unique_ptr<engine::EventSystem> _events;
};

}  // namespace pelmora::engine
