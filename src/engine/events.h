// Turns input into events for the user interface. A component takes part in an event by implementing its interface.
// One pointer only: the first touch, else the mouse; and one selected element, which keys and pads speak to.
#pragma once
#include "engine/engine.h"
#include "engine/input.h"

namespace pelmora::engine {

struct PointerEvent {
    enum class Button { Left, Right, Middle };
    Button Which = Button::Left;
    Vec2 Position, PressPosition, Delta, ScrollDelta;  // on the canvas
    bool Dragging = false, EligibleForClick = false, UseDragThreshold = true;
    int ClickCount = 0;
    float ClickTime = -1;
    Handle<SceneObject> Over;         // hit by the pointer now
    Handle<SceneObject> PressedOver;  // hit when it went down
    Handle<SceneObject> Entered;
    Handle<SceneObject> Pressed, LastPressed, DragObject;  // who handles it
};

enum class MoveDirection { None, Left, Up, Right, Down };

struct IPointerDown {
    virtual void OnPointerDown(PointerEvent&) = 0;
};
struct IPointerUp {
    virtual void OnPointerUp(PointerEvent&) = 0;
};
struct IPointerClick {
    virtual void OnPointerClick(PointerEvent&) = 0;
};
struct IPointerEnter {
    virtual void OnPointerEnter(PointerEvent&) = 0;
};
struct IPointerExit {
    virtual void OnPointerExit(PointerEvent&) = 0;
};
struct IPotentialDrag {
    virtual void OnInitializePotentialDrag(PointerEvent&) = 0;
};
struct IBeginDrag {
    virtual void OnBeginDrag(PointerEvent&) = 0;
};
struct IDrag {
    virtual void OnDrag(PointerEvent&) = 0;
};  // makes its object the one that is dragged
struct IEndDrag {
    virtual void OnEndDrag(PointerEvent&) = 0;
};
struct IDrop {
    virtual void OnDrop(PointerEvent&) = 0;
};
struct IScroll {
    virtual void OnScroll(PointerEvent&) = 0;
};
struct ISelect {
    virtual void OnSelect() = 0;
};
struct IDeselect {
    virtual void OnDeselect() = 0;
};
struct IUpdateSelected {
    virtual bool OnUpdateSelected() = 0;
};  // true: the tick's keys are used up
struct IMove {
    virtual bool OnMove(MoveDirection) = 0;
};
struct ISubmit {
    virtual void OnSubmit() = 0;
};
struct ICancel {
    virtual void OnCancel() = 0;
};

// Limits where an element and all below it can be touched.
struct IRaycastFilter {
    virtual bool IsRaycastLocationValid(Vec2 canvasPoint) const = 0;
};

class EventSystem {
public:
    EventSystem(SceneObject& canvas, Input& input) : _canvas(canvas), _input(input) {}

    // The topmost object that takes touches at a point.
    SceneObject* Raycast(Vec2 canvasPoint) const;
    // Whether a touch of its middle would reach it or something in it.
    bool IsOnTop(const SceneObject& element) const;

    SceneObject* Selected() const { return _selected.Get(); }
    void SetSelected(SceneObject* object);
    void RestMouse();  // until it moves, nothing under it is lit beside the selected element

    // Sends to the object's own components of that kind; tells whether there were any.
    template <class Handler, class Send>
    static bool Execute(SceneObject* object, Send send) {
        if (!object) return false;
        bool any = false;
        for (auto* handler : object->GetComponents<Handler>())
            if (const auto* c = dynamic_cast<Component*>(handler); c->IsActiveAndEnabled()) {
                c->Engine().Guard([&] { send(*handler); });
                any = true;
            }
        return any;
    }
    // The nearest object, from this one upward, with a component of that kind.
    template <class Handler>
    static SceneObject* FindHandler(SceneObject* object) {
        for (; object; object = object->Parent())
            for (auto* handler : object->GetComponents<Handler>())
                if (dynamic_cast<Component*>(handler)->IsActiveAndEnabled()) return object;
        return nullptr;
    }
    template <class Handler, class Send>
    static SceneObject* ExecuteUpward(SceneObject* object, Send send) {
        auto* found = FindHandler<Handler>(object);
        Execute<Handler>(found, send);
        return found;
    }

    // Every press and release of the pointer, wherever it happens.
    const Subject<Vec2, bool>& PointerReported() const { return _reported; }
    // Arrow keys move, Return submits and Escape cancels the selected element. Not where the game binds these keys
    // itself: one press would act twice.
    bool SendsNavigationEvents = false;
    float DragThreshold = 12;

    void Tick();

private:
    void SendNavigation();
    bool ProcessTouch();
    void ProcessMouse();
    bool IsMeantForAnother(const PointerEvent& e) const;
    void Press(PointerEvent& e, bool touch);
    void Release(PointerEvent& e);
    void MoveTo(PointerEvent& e, SceneObject* entered);
    void Drag(PointerEvent& e);
    void Aim(PointerEvent& e, Vec2 position);

    SceneObject& _canvas;
    Input& _input;
    Handle<SceneObject> _selected;
    PointerEvent _touch, _mouse[3];
    bool _mouseHeld[3] = {}, _isMouseResting = false;
    int64_t _finger = -1;
    Subject<Vec2, bool> _reported;
    float _lastMove = 0;
    int _moves = 0;
    MoveDirection _direction = MoveDirection::None;
};

}  // namespace pelmora::engine
