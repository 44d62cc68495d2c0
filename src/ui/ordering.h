// Draw order by a value, and elements that are drawn in another layer of the screen than the one they stand in.
#pragma once
#include "ui/element.h"

namespace pelmora {

struct IOrderableObject {
    virtual float Order() const = 0;  // lower ones are drawn first

protected:
    ~IOrderableObject() = default;
};

// Keeps the orderables below it sorted.
class OrdererBehaviour : public engine::Component {
public:
    bool IsResetOnStart = false;
    void Reset();  // takes all that are there now
    void Clear() { _items.clear(); }

protected:
    void Start() override {
        if (IsResetOnStart) Reset();
    }
    void LateStep() override;

private:
    struct Entry {
        engine::Handle<engine::SceneObject> object;
        const IOrderableObject* orderable;
    };
    std::vector<Entry> _items;
};

// Declares a layer for all elements below it.
class MoveLayerParentBehaviour : public AsyncFrameworkElement {
public:
    std::string Key;
    engine::Handle<engine::SceneObject> Layer;

protected:
    void AwakeInternal() override { Disposables() += SetDataBagValue(*this, Layer.Get(), Key); }
};

// Moves into the nearest layer of its key when it starts, and stays in its place on the screen.
class MoveLayerChildBehaviour : public AsyncFrameworkElement {
public:
    std::string ParentKey;

protected:
    void StartInternal() override {
        if (auto* layer = GetDataBagValue<engine::SceneObject>(*this, ParentKey)) Object().SetParent(*layer, true);
    }
};

// Keeps, in its new layer, the order of the orderable that it came from.
class RelayOrderableObjectBehaviour : public MoveLayerChildBehaviour, public IOrderableObject {
public:
    bool InitOnEnable = false;  // looks for both again each time
    float Order() const override { return _sourceObject ? _source->Order() : 0; }

protected:
    void StartInternal() override;
    void OnEnableInternal() override {
        if (InitOnEnable) StartInternal();
    }

private:
    engine::Handle<engine::SceneObject> _sourceObject;
    const IOrderableObject* _source = nullptr;
};

}  // namespace pelmora
