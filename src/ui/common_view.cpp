#include "ui/common_view.h"

namespace pelmora {

Scope CommonView::Forward(const CommonView& source, CommonView& target, CommonView* sender) {
    Scope all;
    all += source.Press().Subscribe(
        [&target, sender](CommonView& from, bool pressed) { target.Press().OnNext(sender ? *sender : from, pressed); });
    for (const auto stream : {&CommonView::_click, &CommonView::_shortClick, &CommonView::_hold})
        all += (source.*stream).Subscribe([&target, sender, stream](CommonView& from) {
            (target.*stream).OnNext(sender ? *sender : from);
        });
    return all;
}

CommonPanel* CommonView::GetParentPanel() const {
    const auto* parent = Object().Parent();
    return parent ? parent->GetComponentInParent<CommonPanel>() : nullptr;
}

bool CommonView::IsAllParentsEnabled() const {
    for (const CommonView* view = this; view; view = view->GetParentPanel())
        if (!view->Life().IsAlive() || !view->IsEnabled()) return false;
    return true;
}

Task<bool> CommonView::DisableWhileTask(Task<> task) {
    const engine::Handle self(*this);
    SetIsEnabled(false);
    co_await task.NoThrow();
    if (self) self->SetIsEnabled(true);
    co_return true;
}

// ── touches

void CommonTangibleView::AwakeInternal() {
    CommonView::AwakeInternal();
    Disposables() += _holdHelper.OnEvent().Subscribe([this](HoldHelper::EventType event) {
        const Subject<CommonView&>* const streams[] = {&Click(), &ShortClick(), &Hold()};
        if (IsAllParentsEnabled()) streams[int(event)]->OnNext(*this);
    });
}

void CommonTangibleView::OnPointerDown(engine::PointerEvent& e) {
    if (!Counts(e)) return;
    Press().OnNext(*this, true);
    _holdHelper.OnPress(true);
}

void CommonTangibleView::OnPointerUp(engine::PointerEvent& e) {
    if (!Counts(e)) return;
    Press().OnNext(*this, false);
    e.Dragging ? _holdHelper.Cancel() : _holdHelper.OnPress(false);
}

void CommonTangibleView::OnPointerExit(engine::PointerEvent& e) {
    if (Counts(e)) _holdHelper.Cancel();
}

// ── panels

std::vector<CommonView*> CommonPanel::Children() const {
    auto all = Object().GetComponentsInChildren<CommonView>(true);
    std::erase(all, this);
    return all;
}

void CommonPanel::SetIsEnabled(bool value) {
    CommonView::SetIsEnabled(value);
    for (auto* view : Children()) view->SetIsEnabled(value);
}

Task<> CommonPanel::Close() {
    SetIsEnabled(false);
    Object().Destroy();
    return CompletedTask();
}

}  // namespace pelmora
