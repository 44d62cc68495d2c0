#pragma once
#include "dungeon/fwd.h"
#include "engine/scene.h"
#include "tasks/events.h"

namespace pelmora {

// The numbers above the floor: floor, level, hit points, satiety, gold and what is carried.
class UIView {
public:
    explicit UIView(engine::SceneObject& view);  // made from its template
    void Init(MainSystem& sys);                  // follows the player of this run
    void Update();                               // once per tick: what is low blinks
    void ShowElapsedTime(bool show);

private:
    engine::Handle<engine::SceneObject> _view;
    Scope _bindings;
};

}  // namespace pelmora
