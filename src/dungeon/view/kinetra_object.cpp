#include "dungeon/view/kinetra_object.h"

#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/puppet_rig.h"

namespace pelmora {

namespace {

// Stands in for a missing drawing, with the usual lengths, since rules wait for frames.
std::shared_ptr<const engine::PuppetRig> StandIn() {
    static const auto rig = [] {
        engine::PuppetRig r;
        r.parts = {"all"};
        r.parents = {-1};
        for (auto& view : r.views) view.parts.resize(1);
        constexpr struct {
            const char* name;
            int length;
            bool loop;
        } kMotions[] = {{"idle", 60, false},    {"walk", 28, true},    {"attack", 30, false},   {"slash", 44, false},
                        {"skill", 30, false},   {"damage", 11, false}, {"sleep", 80, true},     {"eat", 15, false},
                        {"drink", 13, false},   {"read", 20, false},   {"shoot", 24, false},    {"kamae", 20, false},
                        {"die", 40, false},     {"die_1", 40, true},   {"joy_0", 40, false},    {"joy_1", 25, false},
                        {"exit", 60, false},    {"appear", 60, false}, {"falldown", 40, false}, {"summon_0", 40, false},
                        {"summon_1", 40, true}, {"change", 40, false}, {"scratch", 40, false},  {"yawn", 40, false}};
        for (const auto& m : kMotions) r.motions.push_back({m.name, m.length, m.loop, {}});
        return std::make_shared<const engine::PuppetRig>(std::move(r));
    }();
    return rig;
}

}  // namespace

KinetraObject::KinetraObject(std::string_view path, engine::SceneObject& parent, Vec3 position) {
    auto rig = engine::Engine::Current().Assets().Rig(path);
    auto& object = parent.AddChild(std::string(path));
    object.SetLocalPosition(position);
    _root = &object.AddComponent<engine::Puppet>(rig ? std::move(rig) : StandIn());
    _root->SortingLayer = "Sprites";
    _object = object;
}
KinetraObject::~KinetraObject() {
    Dispose();
}
void KinetraObject::Dispose() {
    if (_object) _object->Destroy();
}

void KinetraObject::SetVisible(bool visible) {
    if (_object && _object->ActiveSelf() != visible) _object->SetActive(visible);
}
void KinetraObject::Play(std::string_view motion, int times, float speed, int fromFrame) {
    if (_object) _root->Play(motion, times, speed, fromFrame);
}
void KinetraObject::SetPosition(Vec3 position) {
    if (_object) _object->SetLocalPosition(position);
}
void KinetraObject::SetAlpha(float alpha) {
    if (_object) _root->SetAlpha(alpha);
}

Routine KinetraObject::WaitAnimation(int frame) const {
    while (IsPlaying() && (frame == -1 || Frame() < frame)) co_await NextFrame();
}

}  // namespace pelmora
