#pragma once
#include <memory>
#include <vector>

#include "dungeon/view/kinetra_object.h"
#include "tasks/events.h"

namespace pelmora {

enum class StatusType : int32_t;

// The marks of a figure's statuses above it; several take turns, beginning with the newest.
class CharacterStatusView {
public:
    explicit CharacterStatusView(engine::SceneObject& parent) : _parent(parent) {}
    void Add(StatusType type);
    void Remove(StatusType type);
    bool Contains(StatusType type) const;
    void Clear();
    void Activate();
    void Deactivate();

private:
    struct StatusDatum {
        StatusType Type;
        std::unique_ptr<KinetraObject> Icon;  // not all have one
    };
    engine::Handle<engine::SceneObject> _parent;
    std::vector<StatusDatum> _statusList;  // in the order in which they came
    Subscription _iconSwitchingAnimation;
};

}  // namespace pelmora
