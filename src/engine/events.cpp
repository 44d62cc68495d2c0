#include "engine/events.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/graphic.h"

namespace pelmora::engine {

namespace {

constexpr float kDoubleClick = 0.3f;  // seconds at most between its presses

// Children lie above their parents, and later siblings above earlier ones.
SceneObject* Cast(const SceneObject& object, Vec2 point, bool blocks) {
    if (!object.IsActive() || !object.IsAlive()) return nullptr;
    bool target = false;
    for (const auto& c : object.Components()) {
        if (!c->IsActiveAndEnabled()) continue;
        if (const auto* graphic = dynamic_cast<const Graphic*>(c.get()))
            target |= graphic->IsRaycastTarget;
        else if (const auto* group = dynamic_cast<const CanvasGroup*>(c.get()))
            blocks &= group->BlocksRaycasts;
        else if (dynamic_cast<const RectMask*>(c.get()) &&
                 !object.Rect()->Rect().Contains(object.ToWorld().Inverse()(point)))
            return nullptr;
        if (const auto* filter = dynamic_cast<const IRaycastFilter*>(c.get());
            filter && !filter->IsRaycastLocationValid(point))
            return nullptr;
    }
    const auto& children = object.Children();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (auto* hit = Cast(**child, point, blocks)) return hit;
    const bool isHit =
        target && blocks && object.Rect() && object.Rect()->Rect().Contains(object.ToWorld().Inverse()(point));
    return isHit ? const_cast<SceneObject*>(&object) : nullptr;
}

bool IsWithin(const SceneObject* object, const SceneObject* ancestor) {
    for (; object; object = object->Parent())
        if (object == ancestor) return true;
    return false;
}

// Who takes a press there.
SceneObject* FindPressed(SceneObject* over) {
    auto* handler = EventSystem::FindHandler<IPointerDown>(over);
    return handler ? handler : EventSystem::FindHandler<IPointerClick>(over);
}

}  // namespace

SceneObject* EventSystem::Raycast(Vec2 canvasPoint) const {
    return Cast(_canvas, canvasPoint, true);
}

bool EventSystem::IsOnTop(const SceneObject& element) const {
    return element.IsAlive() && IsWithin(Raycast(element.Rect()->WorldRect().Center()), &element);
}

void EventSystem::SetSelected(SceneObject* object) {
    if (_selected.Get() == object) return;
    auto* before = _selected.Get();
    _selected = object;
    Execute<IDeselect>(before, [](IDeselect& h) { h.OnDeselect(); });
    Execute<ISelect>(_selected.Get(), [](ISelect& h) { h.OnSelect(); });
}

void EventSystem::RestMouse() {
    MoveTo(_mouse[0], nullptr);
    _isMouseResting = true;
}

void EventSystem::Tick() {
    bool used = false;
    _input.SetTyping(false);
    if (auto* selected = _selected.Get()) {
        Execute<IUpdateSelected>(selected, [&](IUpdateSelected& h) { used |= h.OnUpdateSelected(); });
        _input.SetTyping(used);
        if (!used && SendsNavigationEvents) SendNavigation();
    }
    if (!ProcessTouch() && _input.HasMouse()) ProcessMouse();
}

// A held direction moves at once, after half a second, and then ten times a second.
void EventSystem::SendNavigation() {
    constexpr std::pair<Control, MoveDirection> arrows[] = {{Control::Left, MoveDirection::Left},
                                                            {Control::Up, MoveDirection::Up},
                                                            {Control::Right, MoveDirection::Right},
                                                            {Control::Down, MoveDirection::Down}};
    auto direction = MoveDirection::None;
    for (const auto& [key, way] : arrows)
        if (_input.IsHeld(key)) direction = way;
    if (direction != _direction) _moves = 0;
    _direction = direction;
    const float now = _canvas.Engine().Time();
    if (direction != MoveDirection::None && (_moves == 0 || now > _lastMove + (_moves == 1 ? 0.5f : 0.1f))) {
        _moves++;
        _lastMove = now;
        bool moved = false;
        Execute<IMove>(_selected.Get(), [&](IMove& h) { moved |= h.OnMove(direction); });
        if (moved) return;
    }
    if (_input.WentDown(Control::Return)) Execute<ISubmit>(_selected.Get(), [](ISubmit& h) { h.OnSubmit(); });
    if (_input.WentDown(Control::Escape)) Execute<ICancel>(_selected.Get(), [](ICancel& h) { h.OnCancel(); });
}

void EventSystem::Aim(PointerEvent& e, Vec2 position) {
    e.Delta = position - e.Position;
    e.Position = position;
    e.Over = Raycast(position);
}

// Only one finger counts: others neither press nor drag. It stays the same one until it leaves.
bool EventSystem::ProcessTouch() {
    const auto& touches = _input.Touches();
    if (touches.empty()) return false;
    auto touch = std::find_if(touches.begin(), touches.end(), [&](const Touch& t) { return t.Finger == _finger; });
    if (touch == touches.end()) {
        touch = touches.begin();
        if (touch->Phase != TouchPhase::Began) return true;  // came down while another one counted
        _finger = touch->Finger;
        const auto before = std::exchange(_touch, {});
        _touch.LastPressed = before.LastPressed;
        _touch.ClickCount = before.ClickCount;
        _touch.ClickTime = before.ClickTime;
        _touch.PressPosition = before.PressPosition;
        _touch.Position = touch->Position;
    }
    Aim(_touch, touch->Position);
    if (touch->Phase == TouchPhase::Began) Press(_touch, true);
    if (touch->Phase < TouchPhase::Ended) {
        MoveTo(_touch, _touch.Over.Get());
        Drag(_touch);
        return true;
    }
    if (touch->Phase == TouchPhase::Canceled) _touch.EligibleForClick = false;
    Release(_touch);
    MoveTo(_touch, nullptr);
    _finger = -1;
    return true;
}

void EventSystem::ProcessMouse() {
    const bool scrolled = _input.Wheel() != Vec2{};
    for (int i = 0; i < 3; i++) {
        auto& e = _mouse[i];
        e.Which = PointerEvent::Button(i);
        // Compared with the last state that was handled: the mouse is ignored while a finger is down.
        const bool held = _input.MouseHeld(i), before = std::exchange(_mouseHeld[i], held);
        if (i > 0 && !held && !before) continue;
        Aim(e, _input.MousePosition());
        if (held && !before) Press(e, false);
        if (!held && before) Release(e);
        _isMouseResting &= !held && e.Delta == Vec2{};
        if (i == 0 && !_isMouseResting) MoveTo(e, e.Over.Get());
        Drag(e);
    }
    if (!scrolled) return;
    auto& e = _mouse[0];
    e.ScrollDelta = _input.Wheel();
    ExecuteUpward<IScroll>(e.Over.Get(), [&](IScroll& h) { h.OnScroll(e); });
}

// The second half of a double click is meant for what the first one has pressed, and not for what came up there since,
// such as a dialog, or the key below one that has closed.
bool EventSystem::IsMeantForAnother(const PointerEvent& e) const {
    constexpr float kSamePlace = 48;
    return _canvas.Engine().Time() - e.ClickTime < kDoubleClick &&
           (e.Position - e.PressPosition).Length() < kSamePlace &&
           FindPressed(Raycast(e.PressPosition)) != e.LastPressed.Get();
}

void EventSystem::Press(PointerEvent& e, bool touch) {
    auto* over = e.Over.Get();
    const bool isMisplaced = IsMeantForAnother(e);
    auto* pressed = isMisplaced ? nullptr : FindPressed(over);
    e.EligibleForClick = true;
    e.Delta = {};
    e.Dragging = false;
    e.UseDragThreshold = true;
    e.PressPosition = e.Position;
    e.PressedOver = over;
    if (FindHandler<ISelect>(over) != _selected.Get()) SetSelected(nullptr);
    if (touch) MoveTo(e, over);
    Execute<IPointerDown>(pressed, [&](IPointerDown& h) { h.OnPointerDown(e); });
    _reported.OnNext(e.Position, true);
    if (!isMisplaced) {
        const float now = _canvas.Engine().Time();
        const bool isSame = pressed && pressed == e.LastPressed.Get();
        e.ClickCount = isSame && now - e.ClickTime < kDoubleClick ? e.ClickCount + 1 : 1;
        e.ClickTime = pressed ? now : -1;
        e.LastPressed = pressed;
    }
    e.Pressed = pressed;
    e.DragObject = FindHandler<IDrag>(over);
    Execute<IPotentialDrag>(e.DragObject.Get(), [&](IPotentialDrag& h) { h.OnInitializePotentialDrag(e); });
}

void EventSystem::Release(PointerEvent& e) {
    auto* over = e.Over.Get();
    Execute<IPointerUp>(e.Pressed.Get(), [&](IPointerUp& h) { h.OnPointerUp(e); });
    _reported.OnNext(e.Position, false);
    if (e.EligibleForClick && e.Pressed && e.Pressed.Get() == FindHandler<IPointerClick>(over))
        Execute<IPointerClick>(e.Pressed.Get(), [&](IPointerClick& h) { h.OnPointerClick(e); });
    else if (e.DragObject && e.Dragging)
        ExecuteUpward<IDrop>(over, [&](IDrop& h) { h.OnDrop(e); });
    e.EligibleForClick = false;
    e.Pressed = nullptr;
    if (e.Dragging) Execute<IEndDrag>(e.DragObject.Get(), [&](IEndDrag& h) { h.OnEndDrag(e); });
    e.Dragging = false;
    e.DragObject = nullptr;
}

// The pointer is in an object when it is over it or anything below it.
void EventSystem::MoveTo(PointerEvent& e, SceneObject* entered) {
    auto* before = e.Entered.Get();
    if (before == entered) return;
    e.Entered = entered;
    for (auto* o = before; o && !IsWithin(entered, o); o = o->Parent())
        Execute<IPointerExit>(o, [&](IPointerExit& h) { h.OnPointerExit(e); });
    for (auto* o = entered; o && !IsWithin(before, o); o = o->Parent())
        Execute<IPointerEnter>(o, [&](IPointerEnter& h) { h.OnPointerEnter(e); });
}

void EventSystem::Drag(PointerEvent& e) {
    if (!e.DragObject || e.Delta == Vec2{}) return;
    if (!e.Dragging && (!e.UseDragThreshold || (e.Position - e.PressPosition).Length() >= DragThreshold)) {
        e.Dragging = true;
        Execute<IBeginDrag>(e.DragObject.Get(), [&](IBeginDrag& h) { h.OnBeginDrag(e); });
    }
    if (!e.Dragging) return;
    // What is dragged takes the press away from what lies on it, so that scrolling clicks nothing.
    if (e.Pressed.Get() != e.DragObject.Get()) {
        Execute<IPointerUp>(e.Pressed.Get(), [&](IPointerUp& h) { h.OnPointerUp(e); });
        e.EligibleForClick = false;
        e.Pressed = nullptr;
    }
    Execute<IDrag>(e.DragObject.Get(), [&](IDrag& h) { h.OnDrag(e); });
}

}  // namespace pelmora::engine
