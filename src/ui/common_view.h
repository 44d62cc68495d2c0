// The bases of all views that can be touched.
#pragma once
#include "engine/events.h"
#include "storage/sounds.h"
#include "ui/element.h"
#include "ui/hold_helper.h"

namespace pelmora {

class CommonPanel;

class CommonView : public AsyncFrameworkElement, public IAudioConsumer {
public:
    pelmora::AudioPlayer* AudioPlayer() const override { return GetDataBagValue<pelmora::AudioPlayer>(*this); }

    bool IsEnabled() const { return _isEnabled; }  // counts for its gestures; has no look of its own
    virtual void SetIsEnabled(bool value) { _isEnabled = value; }
    bool IsVisible() const { return Object().ActiveSelf(); }
    void SetIsVisible(bool value) { Object().SetActive(value); }

    // Each tells the view that it comes from. A view that reports something of its own does it with OnNext.
    const Subject<CommonView&, bool>& Press() const { return _press; }  // true: the pointer went down
    const Subject<CommonView&>& Click() const { return _click; }
    const Subject<CommonView&>& ShortClick() const { return _shortClick; }
    const Subject<CommonView&>& Hold() const { return _hold; }

    // Reports the gestures of the source as the target's, for as long as the result lives.
    static Scope Subscribe(const CommonView& source, CommonView& target) { return Forward(source, target, &target); }

    CommonPanel* GetParentPanel() const;
    bool IsAllParentsEnabled() const;  // and itself
    // Takes no gestures until the task ends, however it does.
    Task<bool> DisableWhileTask(Task<> task);

protected:
    // Without a sender, each gesture keeps its own.
    static Scope Forward(const CommonView& source, CommonView& target, CommonView* sender = nullptr);

private:
    bool _isEnabled = true;
    Subject<CommonView&, bool> _press;
    Subject<CommonView&> _click, _shortClick, _hold;
};

// Makes its gestures from touches.
class CommonTangibleView : public CommonView,
                           public engine::IPointerDown,
                           public engine::IPointerUp,
                           public engine::IPointerExit {
public:
    void OnPointerDown(engine::PointerEvent& e) override;
    void OnPointerUp(engine::PointerEvent& e) override;
    void OnPointerExit(engine::PointerEvent& e) override;

protected:
    void AwakeInternal() override;

private:
    bool Counts(const engine::PointerEvent& e) const {
        return e.Which == engine::PointerEvent::Button::Left && IsAllParentsEnabled();
    }
    HoldHelper _holdHelper;
};

// Holds other views, and switches them on and off with itself.
class CommonPanel : public CommonView {
public:
    std::vector<CommonView*> Children() const;  // at any depth
    void SetIsEnabled(bool value) override;
    Task<> Close();
};

}  // namespace pelmora
