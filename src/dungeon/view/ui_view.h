#pragma once
#include "dungeon/fwd.h"
#include "engine/scene.h"
#include "tasks/bindable.h"

namespace pelmora {

// The player's gauges and alerts: low HP and satiety blink, and hunger is announced in the log, also without a screen.
// With a screen it also creates the HUD (dungeon_screen.cpp).
class UIView {
public:
    explicit UIView(engine::SceneObject* screen = nullptr);
    ~UIView();
    UIView(const UIView&) = delete;
    void Init(MainSystem& sys);  // follows the player of this run
    void Update();               // once per tick
    engine::SceneObject* MinimapFrame() const;

    Property<bool> IsHpAlert, IsSatietyAlert;
    Property<bool> IsHpRed, IsSatietyRed;  // at this moment

private:
    void OnSatietyChanged(int32_t previous);
    engine::Handle<engine::SceneObject> _screen;
    MainSystem* _sys = nullptr;
    Scope _bindings;
    int32_t _satiety = 0;
    int _blink = 0;  // ticks since the last change of colour
};

// What the dungeon's screen shows.
struct DungeonScreenModel : BindableBase {
    DungeonScreenModel(MainSystem& sys, UIView& alerts) : Sys(sys), Alerts(alerts) {}
    MainSystem& Sys;
    UIView& Alerts;
};

}  // namespace pelmora
