// An animated thing in the dungeon's world. It works without a screen: its motions follow the tick.
#pragma once
#include <algorithm>
#include <string>
#include <string_view>

#include "dungeon/core/config.h"
#include "engine/puppet.h"
#include "tasks/routine.h"

namespace pelmora {

class KinetraObject {
public:
    // The drawing comes from the asset of that name. Without one it shows nothing, but its motions last as usual.
    KinetraObject(std::string_view path, engine::SceneObject& parent, Vec3 position);
    KinetraObject(const KinetraObject&) = delete;
    virtual ~KinetraObject();
    void Dispose();  // after that every call does nothing

    engine::SceneObject* GameObject() const { return _object.Get(); }
    engine::Puppet* Root() const { return _object ? _root : nullptr; }
    virtual bool Visible() const { return _object && _object->ActiveSelf(); }
    virtual void SetVisible(bool visible);

    void Play(std::string_view motion, int times = 1, float speed = 1, int fromFrame = 0);
    bool IsPlaying() const { return _object && _root->IsPlaying(); }
    int Frame() const { return _object ? _root->Frame() : 0; }
    Routine WaitAnimation(int frame = -1) const;  // until it stops or has come to the frame

    Vec3 Position() const { return _object ? _object->LocalPosition() : Vec3(); }
    void SetPosition(Vec3 position);
    void SetPositionZ(float z) { SetPosition(Vec3(Vec2(Position()), std::clamp(z, 0.f, 1.f))); }
    void BringToFront() { SetPositionZ(0); }
    void BringToBack() { SetPositionZ(1); }
    void SetAlpha(float alpha);

private:
    engine::Handle<engine::SceneObject> _object;
    engine::Puppet* _root = nullptr;
};

}  // namespace pelmora
