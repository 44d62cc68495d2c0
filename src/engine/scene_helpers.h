// Small work on scene objects that several places share.
#pragma once
#include "base/type_name.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "tasks/updatable.h"

namespace pelmora::engine {

void SetLayerRecursively(SceneObject& target, int layer);
void DestroyChildren(SceneObject& parent);

// The child of that name, as soon as there is one.
Task<SceneObject*> FindChildAsync(Handle<SceneObject> parent, std::string name, CancellationToken token = {});

// The base of a component T of which a program has one. The first to wake is that one; later ones are disabled.
template <class T>
class SingletonBehaviour : public Component {
public:
    // Made on an object of its own when there is none.
    static T& Instance(engine::Engine& engine) {
        if (T* registered = FindRegistered(engine)) return *registered;
        return engine.World().AddChild(ShortName(typeid(T)) + " Singleton").template AddComponent<T>();
    }

protected:
    virtual void AwakeInternal() {}  // of the registered one only; a failure is reported

private:
    static T* FindRegistered(engine::Engine& engine) {
        for (const SceneObject* root : {&engine.Canvas(), &engine.World()})
            for (T* component : root->GetComponentsInChildren<T>(true))
                if (component->_isRegistered) return component;
        return nullptr;
    }
    void Wake() final {
        _isRegistered = !FindRegistered(Engine());
        if (!_isRegistered) SetEnabled(false);
        if (IsEnabled()) Engine().Guard([this] { AwakeInternal(); });
    }
    bool _isRegistered = false;
};

// All objects, a line each, children indented.
std::string DumpHierarchy(Engine& engine);

// Tells, while somebody listens, what happens to a key or button and is accepted then. Add it to the engine's
// Updatables; there it stays until it is disposed.
class InputHandler final : public IUpdatable {
public:
    using Test = std::function<bool()>;
    InputHandler(Test happens, Test accepts) : _happens(std::move(happens)), _accepts(std::move(accepts)) {}
    const Subject<>& Happened() const { return _happened; }
    void Update() override {
        if (_happens() && _happened.HasObservers() && _accepts()) _happened.OnNext();
    }
    bool IsDisposed() const override { return _disposed; }
    void Dispose() override { _disposed = true; }

private:
    Test _happens, _accepts;
    Subject<> _happened;
    bool _disposed = false;
};
// Keys and mouse buttons happen when they are released, those of a game pad when they are pressed.
std::shared_ptr<InputHandler> KeyHandler(const Input& input, Control key, InputHandler::Test accepts);
std::shared_ptr<InputHandler> MouseButtonHandler(const Input& input, int button, InputHandler::Test accepts);
std::shared_ptr<InputHandler> GamePadButtonHandler(const Input& input, Control button, InputHandler::Test accepts);

}  // namespace pelmora::engine
