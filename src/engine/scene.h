// The scene tree. A parent owns its children, an object its components; everybody else holds a Handle, which reads as
// null from the moment Destroy is called. Memory is freed at the end of the tick, so code that is still running inside
// a destroyed object stays valid until then.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/geometry.h"
#include "tasks/cancellation.h"

namespace pelmora::engine {

class Engine;
class LayoutController;
class LayoutGroup;
class RectTransform;
class SceneObject;

namespace detail {
// A shared flag that says whether an object still lives; it outlives the object. Not thread-safe.
class Life {
public:
    Life() : _state(new State) {}
    Life(std::nullptr_t) {}  // of nobody
    Life(const Life& other) : _state(other._state) {
        if (_state) _state->holders++;
    }
    Life(Life&& other) noexcept : _state(std::exchange(other._state, nullptr)) {}
    Life& operator=(Life other) noexcept {
        std::swap(_state, other._state);
        return *this;
    }
    ~Life() {
        if (_state && --_state->holders == 0) delete _state;
    }
    bool IsAlive() const { return _state && _state->alive; }
    void End() { _state->alive = false; }

private:
    struct State {
        int holders = 1;
        bool alive = true;
    };
    State* _state = nullptr;
};
}  // namespace detail

// To a scene object or a component.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* target) : _target(target), _life(target ? target->Life() : nullptr) {}
    Handle(T& target) : Handle(&target) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Handle(const Handle<U>& other) : Handle(other.Get()) {}

    T* Get() const { return _life.IsAlive() ? _target : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return _life.IsAlive(); }
    bool operator==(const Handle& other) const { return Get() == other.Get(); }

private:
    T* _target = nullptr;
    detail::Life _life = nullptr;
};

class Component {
public:
    Component() = default;
    Component(const Component&) = delete;
    virtual ~Component() = default;

    SceneObject& Object() const { return *_object; }
    engine::Engine& Engine() const;
    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;
    const detail::Life& Life() const { return _life; }

    template <class T>
    T* GetComponent() const;

protected:
    // In this order. Wake runs inside the call that adds the component (or, on an inactive object, when it is first
    // activated), Start before its first Step; both once. A component disabled while waking never steps.
    virtual void Wake() {}
    virtual void Enabled() {}
    virtual void Start() {}
    // Once per tick; LateStep comes after routines and before layout. These two only note that there is
    // nothing to call, so a component that does not override them costs nothing. Do not call them.
    virtual void Step() { _hooks &= ~kStep; }
    virtual void LateStep() { _hooks &= ~kLateStep; }
    virtual void ChildrenChanged() {}  // of its object: added, removed, moved
    virtual void Disabled() {}
    virtual void Destroyed() {}

private:
    friend SceneObject;
    friend engine::Engine;
    SceneObject* _object = nullptr;
    detail::Life _life;
    enum : uint8_t { kStep = 1, kLateStep = 2, kStart = 4 };
    uint8_t _hooks = kStep | kLateStep;  // what may have to be called
    uint8_t _listed = 0;                 // in which of the engine's lists it stands
    uint8_t _failing = 0;                // which calls threw when they were last made
    bool _enabled = true, _awake = false, _running = false, _started = false;
    virtual void Attached() {}  // for rectangles: they are there before anything wakes
};

class SceneObject final {
public:
    SceneObject(engine::Engine& engine, std::string name);
    SceneObject(const SceneObject&) = delete;
    ~SceneObject();

    engine::Engine& Engine() const { return *_engine; }
    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    const detail::Life& Life() const { return _life; }
    bool IsAlive() const { return _life.IsAlive(); }

    // ── the tree
    SceneObject* Parent() const { return _parent; }
    const std::vector<std::unique_ptr<SceneObject>>& Children() const { return _children; }
    SceneObject& AddChild(std::string name);
    void SetParent(SceneObject& parent, bool worldPositionStays = false);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);  // negative counts from the end: -1 is last, so drawn on top
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(-1); }
    SceneObject* Find(std::string_view path) const;      // "Container/Loading", direct children level by level
    SceneObject* FindDeep(std::string_view name) const;  // anywhere below, in tree order

    bool ActiveSelf() const { return _active; }
    bool IsActive() const { return _activeInTree; }  // this and all its parents
    void SetActive(bool active);

    // Every handle to it and to all below it reads as null when this returns; memory is freed at the end of the tick.
    void Destroy();
    CancellationToken CancelOnDestroy();

    // ── components
    template <class T, class... Args>
    T& AddComponent(Args&&... args) {
        auto component = std::make_unique<T>(std::forward<Args>(args)...);
        T& result = *component;
        Attach(std::move(component));
        return result;
    }
    void Attach(std::unique_ptr<Component> component);
    void Remove(Component& component);
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }
    // T may be an interface that components implement.
    template <class T>
    T* GetComponent() const {
        for (const auto& c : _components)
            if (auto* found = dynamic_cast<T*>(c.get()); found && c->Life().IsAlive()) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetComponents() const {
        std::vector<T*> all;
        Collect(all);
        return all;
    }
    template <class T>
    T* GetComponentInParent() const {  // this object first
        for (auto* o = this; o; o = o->_parent)
            if (auto* found = o->GetComponent<T>()) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const {  // this object first, in tree order
        std::vector<T*> all;
        CollectDeep(all, includeInactive);
        return all;
    }
    template <class T>
    T* GetComponentInChildren(bool includeInactive = false) const {
        if (!includeInactive && !_activeInTree) return nullptr;
        if (auto* found = GetComponent<T>()) return found;
        for (const auto& child : _children)
            if (auto* found = child->GetComponentInChildren<T>(includeInactive)) return found;
        return nullptr;
    }

    // ── place
    Vec3 LocalPosition() const { return _position; }
    void SetLocalPosition(Vec3 p) {
        _position = p;
        MarkMoved();
    }
    Vec2 LocalScale() const { return _scale; }
    void SetLocalScale(Vec2 s) {
        _scale = s;
        MarkMoved();
    }
    float Rotation() const { return _rotation; }  // degrees, counter-clockwise
    void SetRotation(float degrees) {
        _rotation = degrees;
        MarkMoved();
    }
    Vec3 Position() const;  // in the world
    void SetPosition(Vec3 world);
    const Matrix& ToWorld() const;
    float WorldDepth() const;
    // The place on the canvas of everything that belongs to the user interface; null for things of the world.
    RectTransform* Rect() const { return _rect; }

    int Layer = 0;  // what a camera asks for; a new child takes its parent's

private:
    friend Component;
    friend engine::Engine;
    friend RectTransform;
    friend LayoutController;
    friend LayoutGroup;
    friend void MarkLayout(const SceneObject& object);
    void TellChildrenChanged();
    void MarkMoved() const;
    void UpdateActive(bool parentActive);
    void Run(Component& component);
    void Kill();
    template <class T>
    void Collect(std::vector<T*>& all) const {
        for (const auto& c : _components)
            if (auto* found = dynamic_cast<T*>(c.get()); found && c->Life().IsAlive()) all.push_back(found);
    }
    template <class T>
    void CollectDeep(std::vector<T*>& all, bool includeInactive) const {
        if (!includeInactive && !_activeInTree) return;
        Collect(all);
        for (const auto& child : _children) child->CollectDeep(all, includeInactive);
    }

    engine::Engine* _engine;
    std::string _name;
    detail::Life _life;
    SceneObject* _parent = nullptr;
    RectTransform* _rect = nullptr;
    std::vector<std::unique_ptr<SceneObject>> _children;
    std::vector<std::unique_ptr<Component>> _components;
    bool _active = true, _activeInTree = true;
    int8_t _layoutControllers = 0, _layoutGroups = 0;  // active ones among the components
    Vec3 _position;
    Vec2 _scale{1, 1};
    float _rotation = 0;
    mutable Matrix _toWorld;
    mutable bool _moved = true;
    std::unique_ptr<CancellationTokenSource> _cancelOnDestroy;
};

template <class T>
T* Component::GetComponent() const {
    return _object->GetComponent<T>();
}

// The rectangle of a canvas element. Anchors are shares of the parent's rectangle; the element's size is the anchored
// part of it plus SizeDelta; Pivot is the point that AnchoredPosition, scale and rotation speak of.
class RectTransform final : public Component {
public:
    Vec2 AnchorMin() const { return _anchorMin; }
    Vec2 AnchorMax() const { return _anchorMax; }
    Vec2 Pivot() const { return _pivot; }
    Vec2 AnchoredPosition() const { return _anchoredPosition; }
    void SetAnchors(Vec2 min, Vec2 max);
    void SetPivot(Vec2 pivot);
    void SetAnchoredPosition(Vec2 position);
    void SetSizeDelta(Vec2 size);
    void SetSize(Vec2 size);  // whatever the anchors are

    engine::Rect Rect() const;       // in its own coordinates: the pivot is the origin
    engine::Rect WorldRect() const;  // the box around its four corners
    Vec2 Size() const;
    const Subject<>& SizeChanged() const { return _sizeChanged; }  // told by the layout pass

private:
    friend SceneObject;
    friend engine::Engine;
    void Attached() override;
    void Place() const;
    void Resized();
    Vec2 _anchorMin{.5f, .5f}, _anchorMax{.5f, .5f}, _pivot{.5f, .5f}, _anchoredPosition, _sizeDelta{100, 100};
    Vec2 _toldSize;
    bool _resized = false;
    Subject<> _sizeChanged;
};

}  // namespace pelmora::engine
