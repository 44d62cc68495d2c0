// The bases of everything that shows something: an element has a data context (its view model), a life with hooks, and
// a bag of services for itself and all elements below it.
#pragma once
#include <any>
#include <map>
#include <string>
#include <vector>

#include "base/type_name.h"
#include "engine/engine.h"
#include "tasks/async_handler_list.h"
#include "tasks/bindable.h"
#include "tasks/task_helper.h"

namespace pelmora {

// A view model, or the list behind an items control. Null is nothing.
using AnyModel = std::shared_ptr<BindableBase>;

// A view model with work to be done before it can be shown.
struct IAsyncInitializable {
    virtual Task<> InitializeAsync(CancellationToken token) = 0;

protected:
    ~IAsyncInitializable() = default;
};

class TypedBehaviour : public engine::Component {
public:
    Scope& Disposables() { return _disposables; }  // ends with the element
    void AddIntervalUpdate(std::function<void()> update, TimeSpan interval) {
        _disposables += IntervalUpdater::Start(std::move(update), interval);
    }
    void SetInterval(IntervalUpdater::Updater update, TimeSpan interval, bool isUpdatingFirst) {
        _disposables +=
            IntervalUpdater::Start(std::move(update), interval, ErrorHandlingMethod::Ignore, isUpdatingFirst);
    }

protected:
    void Destroyed() override { _disposables.Clear(); }
    template <class F>
    void Invoke(F action) const {  // a failure is told to the program and ends here
        Engine().Guard(action);
    }

private:
    Scope _disposables;
};

namespace detail {
class PartBase;
}

class AsyncFrameworkElement : public TypedBehaviour {
public:
    // ── what it shows
    const AnyModel& DataContext() const { return _dataContext; }
    // Takes effect when the element has started up; of several ones set before, only the last does. The one that it has
    // already changes nothing.
    virtual void SetDataContext(AnyModel model);
    // Waits for the element, the view model and whoever takes part in the change.
    Task<> SetDataContextAsync(AnyModel model, CancellationToken token = {});
    const Subject<const AnyModel&>& DataContextChanged() const { return _dataContextChanged; }
    const AsyncHandlerList<AnyModel>& DataContextChangedAsync() const { return _dataContextChangedAsync; }
    const Subject<std::string_view>& SourcePropertyChangedEvent() const { return _sourcePropertyChanged; }
    // These end when the data context is left.
    Scope& DataContextDisposables() { return _dataContextDisposables; }
    const CancellationToken& CancelOnUnsubscribed() const { return _cancelOnUnsubscribed.Token(); }
    void AddIntervalUpdateForDataContext(std::function<void()> update, TimeSpan interval, bool isUpdatingFirst = true);

    // ── its life
    Task<> InitializedTask() const { return _initialized.Task(); }
    const CancellationToken& CancelOnDestroy() const { return _cancelOnDestroy.Token(); }

    // By the short names of types. Read and written by the functions below.
    std::map<std::string, std::any, std::less<>> DataBag;

    // The kind of view model that it is made for; null: it takes any.
    virtual const std::type_info* DataContextType() const { return nullptr; }
    virtual void OnDataContextChanging() {}  // a list is about to give it another one

protected:
    // Hooks, in the order of their calls. A task that is returned is waited for where it matters; failures are
    // reported.
    virtual void AwakeInternal() {}
    virtual Task<> AwakeAsync(CancellationToken) { return {}; }
    virtual void OnEnableInternal() {}
    virtual Task<> OnEnableAsync(CancellationToken) { return {}; }
    virtual void StartInternal() {}
    virtual Task<> StartAsync(CancellationToken) { return {}; }
    virtual void OnInitialized(CancellationToken) {}
    virtual void OnDisableInternal() {}
    virtual Task<> OnDisableAsync(CancellationToken) { return {}; }
    virtual void OnDestroyInternal() {}

    virtual void SetData(const AnyModel&) {}  // the new one; DataContext still is the old one
    virtual void OnDataContextChanged();
    virtual Task<> OnDataContextChangedAsync(CancellationToken) { return {}; }

    void Wake() override;
    void Enabled() override;
    void Start() override;
    void Disabled() override;
    void Destroyed() override;

private:
    friend detail::PartBase;
    void Attached() override;
    Task<> StartUpAsync();
    Task<> ApplyWhenInitializedAsync();
    void Apply(AnyModel model);
    void Leave();

    std::vector<detail::PartBase*> _parts;
    AnyModel _dataContext, _dataContextCandidate;
    AnyModel _entered;  // from OnAttaching to OnDetaching
    Subscription _source;
    Scope _dataContextDisposables;
    CancellationTokenSource _cancelOnUnsubscribed, _cancelOnDestroy;
    std::unique_ptr<CancellationTokenSource> _cancelOnDataContextChanged;
    Task<> _awaken;
    TaskSource<> _initialized;
    Subject<const AnyModel&> _dataContextChanged;
    Subject<std::string_view> _sourcePropertyChanged;
    AsyncHandlerList<AnyModel> _dataContextChangedAsync;
};

// Elements that have no element above them find the services of this one.
class FrameworkRootElement : public AsyncFrameworkElement {};

void ClearDataContextRecursive(const engine::SceneObject& object);

// ── parts of the template

namespace detail {
class PartBase {
protected:
    PartBase(AsyncFrameworkElement* view, const char* name) : _name(name) { view->_parts.push_back(this); }
    PartBase(const PartBase&) = delete;
    // In tree order; several may have the name, because shared parts have parts of their own.
    std::vector<engine::SceneObject*> FindObjects(engine::SceneObject& view) const;
    [[noreturn]] void FailOn(const engine::SceneObject& view, const std::type_info& kind) const;

private:
    friend AsyncFrameworkElement;
    virtual void Find(engine::SceneObject& view) = 0;
    const char* _name;
};
}  // namespace detail

// A member of a view: what its template calls so. It is there before the view wakes; a template without it does not
// open and says what is missing. Elements (buttons, lists, other views) need not be mentioned in the template.
//     Part<engine::Text> _name{this, "name"};
template <class T = engine::SceneObject>
class Part final : detail::PartBase {
public:
    Part(AsyncFrameworkElement* view, const char* name) : PartBase(view, name) {}
    T& operator*() const { return *_target; }
    T* operator->() const { return _target.Get(); }

private:
    void Find(engine::SceneObject& view) override {
        const auto objects = FindObjects(view);
        if constexpr (std::is_same_v<T, engine::SceneObject>) {
            _target = objects[0];
        } else {
            for (auto* object : objects)
                if (!_target) _target = object->template GetComponent<T>();
            if constexpr (std::is_base_of_v<TypedBehaviour, T> && std::is_default_constructible_v<T>)
                for (auto* object : objects)
                    if (!_target && FitsOn(*object)) _target = object->template AddComponent<T>();
            if (!_target) FailOn(view, typeid(T));
        }
    }
    static bool FitsOn(const engine::SceneObject& object) {
        if constexpr (requires { typename T::WidgetType; }) return object.GetComponent<typename T::WidgetType>();
        return true;
    }
    engine::Handle<T> _target;
};

// ── services

namespace detail {
const std::any* FindInDataBags(const engine::Component& from, std::string_view key);
}

// From the nearest data bag at the element or above it; null when there is none.
template <class T>
T* GetDataBagValue(const engine::Component& from, std::string_view key = {}) {
    const auto* found = detail::FindInDataBags(from, key.empty() ? ShortName(typeid(T)) : key);
    return found ? std::any_cast<T*>(*found) : nullptr;
}

template <class T>
Subscription SetDataBagValue(AsyncFrameworkElement& element, T* value, std::string key = ShortName(typeid(T))) {
    element.DataBag[key] = value;
    return Subscription([element = engine::Handle(element), key] {
        if (element) element->DataBag.erase(key);
    });
}

}  // namespace pelmora
