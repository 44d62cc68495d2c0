#pragma once
#include "dungeon/actors/status.h"
#include "engine/scene.h"

namespace pelmora {

// The marks of a figure's statuses above it; several take turns.
class CharacterStatusView {
public:
    explicit CharacterStatusView(engine::SceneObject& parent) : _parent(parent) {}
    void Add(StatusType type);
    void Remove(StatusType type);
    void Clear();
    void Activate();
    void Deactivate();

private:
    engine::Handle<engine::SceneObject> _parent;
};

}  // namespace pelmora
