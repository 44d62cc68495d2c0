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
    DateTime start;            // what the clock shows at tick 0
    std::string dataFolder;    // the app's persistent data
    std::string assetFolder;   // the installed asset bundles
    std::string viewFolder;    // the templates of views
    bool hasWindow = false;    // somebody may be looking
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
    engine::Templates& Templates();
    engine::Input& Input() { return *_input; }
    engine::EventSystem& Events() { return *_events; }
    engine::Device& Device() { return *_device; }
    Subject<std::shared_ptr<const Sound>> SoundBegan;  // for whoever makes it heard

    // Starts what has been added since the last time. Each tick does; who makes something that has to be complete when it
    // is drawn in this one calls it, too.
    void StartComponents();

    std::function<void()> MainScene;  // the scene root's own work, once per tick
