#include "engine/scene.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/layout.h"

namespace pelmora::engine {

Engine& Component::Engine() const {
    return _object->Engine();
}

bool Component::IsActiveAndEnabled() const {
    return _enabled && _life.IsAlive() && _object->IsActive();
}

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    if (_object && _object->IsActive()) _object->Run(*this);
}

SceneObject::SceneObject(engine::Engine& engine, std::string name) : _engine(&engine), _name(std::move(name)) {}

SceneObject::~SceneObject() {
    Kill();
}

SceneObject& SceneObject::AddChild(std::string name) {
    auto& child = *_children.emplace_back(std::make_unique<SceneObject>(*_engine, std::move(name)));
    child._parent = this;
    child._activeInTree = _activeInTree;
    child.Layer = Layer;
    TellChildrenChanged();
    return child;
}

void SceneObject::TellChildrenChanged() {
    for (std::size_t i = 0; i < _components.size(); i++)
        if (_components[i]->_awake) _components[i]->ChildrenChanged();
    if (_rect) MarkLayout(*this);
}

void SceneObject::SetParent(SceneObject& parent, bool worldPositionStays) {
    if (_parent == &parent) return;
    const Vec3 world = Position();
    auto& siblings = _parent->_children;
    const auto me = std::find_if(siblings.begin(), siblings.end(), [&](const auto& o) { return o.get() == this; });
    parent._children.push_back(std::move(*me));
    siblings.erase(me);
    SceneObject& before = *std::exchange(_parent, &parent);
    _moved = false;
    MarkMoved();
    if (worldPositionStays) SetPosition(world);
    if (_rect) _rect->Resized();
    UpdateActive(parent._activeInTree);
    before.TellChildrenChanged();
    parent.TellChildrenChanged();
}

int SceneObject::SiblingIndex() const {
    if (!_parent) return 0;
    const auto& all = _parent->_children;
    return int(std::find_if(all.begin(), all.end(), [&](const auto& o) { return o.get() == this; }) - all.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    auto& all = _parent->_children;
    const int last = int(all.size()) - 1, from = SiblingIndex(), to = index < 0 ? last : std::min(index, last);
    const auto begin = all.begin();
    if (from < to) std::rotate(begin + from, begin + from + 1, begin + to + 1);
    if (from > to) std::rotate(begin + to, begin + from, begin + from + 1);
    if (from != to) _parent->TellChildrenChanged();
}

SceneObject* SceneObject::Find(std::string_view path) const {
    const auto slash = path.find('/');
    for (const auto& child : _children)
        if (child->IsAlive() && child->_name == path.substr(0, slash))
            return slash == path.npos ? child.get() : child->Find(path.substr(slash + 1));
    return nullptr;
}

SceneObject* SceneObject::FindDeep(std::string_view name) const {
    for (const auto& child : _children) {
        if (!child->IsAlive()) continue;
        if (child->_name == name) return child.get();
        if (auto* found = child->FindDeep(name)) return found;
    }
    return nullptr;
}

void SceneObject::SetActive(bool active) {
    if (_active == active) return;
    _active = active;
    UpdateActive(!_parent || _parent->_activeInTree);
    if (_rect && _parent) MarkLayout(*_parent);
}

void SceneObject::UpdateActive(bool parentActive) {
    const bool now = _active && parentActive;
    if (now == _activeInTree) return;
    _activeInTree = now;
    for (std::size_t i = 0; i < _components.size(); i++) Run(*_components[i]);
    for (std::size_t i = 0; i < _children.size(); i++) _children[i]->UpdateActive(now);
}

void SceneObject::Attach(std::unique_ptr<Component> component) {
    Component& c = *_components.emplace_back(std::move(component));
    c._object = this;
    c.Attached();
    if (_activeInTree) Run(c);
}

// Brings a component to the state that its own switch and its object's ask for.
void SceneObject::Run(Component& c) {
    if (!c._life.IsAlive()) return;
    if (_activeInTree && !c._awake) {
        c._awake = true;
        c.Wake();
    }
    const bool run = _activeInTree && c._enabled && c._life.IsAlive();
    if (run == c._running) return;
    c._running = run;
    if (run) {
        _engine->Schedule(c);
        c.Enabled();
    } else {
        c.Disabled();
    }
}

void SceneObject::Remove(Component& component) {
    const auto it =
        std::find_if(_components.begin(), _components.end(), [&](auto& c) { return c.get() == &component; });
    if (it == _components.end()) return;
    if (component._running) component.Disabled();
    component._running = false;
    component._life.End();
    if (component._awake) component.Destroyed();
    _engine->_removed.push_back(std::move(*it));
    _components.erase(it);
}

void SceneObject::Destroy() {
    if (!IsAlive()) return;
    Kill();
    if (!_parent) return;
    _engine->_dead.push_back(this);
    _parent->TellChildrenChanged();
}

void SceneObject::Kill() {
    if (!IsAlive()) return;
    _life.End();
    for (std::size_t i = 0; i < _children.size(); i++) _children[i]->Kill();
    for (std::size_t i = 0; i < _components.size(); i++) {
        Component& c = *_components[i];
        if (!c._life.IsAlive()) continue;
        if (c._running) c.Disabled();
        c._running = false;
        c._life.End();
        if (c._awake) c.Destroyed();
    }
    if (_cancelOnDestroy) _cancelOnDestroy->Cancel();
}

CancellationToken SceneObject::CancelOnDestroy() {
    if (!_cancelOnDestroy) {
        _cancelOnDestroy = std::make_unique<CancellationTokenSource>();
        if (!IsAlive()) _cancelOnDestroy->Cancel();
    }
    return _cancelOnDestroy->Token();
}

// What is marked has only marked objects below it, so marking may stop at the first one that is.
void SceneObject::MarkMoved() const {
    if (_moved) return;
    _moved = true;
    for (const auto& child : _children) child->MarkMoved();
}

const Matrix& SceneObject::ToWorld() const {
    if (_moved) {
        if (_rect) _rect->Place();
        const float turn = _rotation * 0.0174532925f, c = std::cos(turn), s = std::sin(turn);
        const Matrix own{c * _scale.x, s * _scale.x, -s * _scale.y, c * _scale.y, _position.x, _position.y};
        _toWorld = _parent ? _parent->ToWorld() * own : own;
        _moved = false;
    }
    return _toWorld;
}

float SceneObject::WorldDepth() const {
    return _position.z + (_parent ? _parent->WorldDepth() : 0);
}

Vec3 SceneObject::Position() const {
    return {ToWorld()({}), WorldDepth()};
}

void SceneObject::SetPosition(Vec3 world) {
    const Vec2 local = _parent ? _parent->ToWorld().Inverse()(world) : Vec2(world);
    const Vec3 place(local, world.z - (_parent ? _parent->WorldDepth() : 0));
    if (_rect) {
        ToWorld();
        _rect->SetAnchoredPosition(_rect->AnchoredPosition() + (local - Vec2(_position)));
        _position.z = place.z;
    } else {
        SetLocalPosition(place);
    }
}

void RectTransform::Attached() {
    Object()._rect = this;
    Object()._moved = false;
    Object().MarkMoved();
    Resized();
}

// The layout pass notifies the subscribers.
void RectTransform::Resized() {
    if (!std::exchange(_resized, true)) Engine()._resized.push_back(*this);
}

void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
    _anchorMin = min, _anchorMax = max;
    Object()._moved = false;
    Object().MarkMoved();
    Resized();
}
void RectTransform::SetPivot(Vec2 pivot) {
    _pivot = pivot;
    Object()._moved = false;  // the children hang on the pivot
    Object().MarkMoved();
}
void RectTransform::SetAnchoredPosition(Vec2 position) {
    if (_anchoredPosition == position) return;
    _anchoredPosition = position;
    Object().MarkMoved();
}
void RectTransform::SetSizeDelta(Vec2 size) {
    if (_sizeDelta == size) return;
    _sizeDelta = size;
    Object()._moved = false;
    Object().MarkMoved();
    Resized();
}
void RectTransform::SetSize(Vec2 size) {
    SetSizeDelta(_sizeDelta + size - Size());
}

Vec2 RectTransform::Size() const {
    const auto* parent = Object().Parent() ? Object().Parent()->Rect() : nullptr;
    return (_anchorMax - _anchorMin) * (parent ? parent->Size() : Vec2{}) + _sizeDelta;
}

engine::Rect RectTransform::Rect() const {
    const Vec2 size = Size(), corner = size * _pivot;
    return {-corner.x, -corner.y, size.x, size.y};
}

void RectTransform::Place() const {
    const auto* parent = Object().Parent() ? Object().Parent()->Rect() : nullptr;
    const engine::Rect around = parent ? parent->Rect() : engine::Rect{};
    const Vec2 anchor = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
    const Vec2 place = Vec2{around.x, around.y} + around.Size() * anchor + _anchoredPosition;
    Object()._position = {place, Object()._position.z};
}

engine::Rect RectTransform::WorldRect() const {
    const auto& m = Object().ToWorld();
    const auto r = Rect();
    const Vec2 p[] = {m({r.x, r.y}), m({r.Right(), r.y}), m({r.x, r.Top()}), m({r.Right(), r.Top()})};
    const auto [l, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
    const auto [b, top] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
    return {l, b, right - l, top - b};
}

}  // namespace pelmora::engine
