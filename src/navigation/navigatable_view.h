// What pages and dialogs have in common: they fade in when they get something to show, and their work ends with the
// page or the dialog's show.
#pragma once
#include "base/object_counter.h"
#include "engine/animator.h"
#include "engine/graphic.h"
#include "storage/sounds.h"
#include "ui/element.h"

namespace pelmora {

class NavigatableViewBase : public AsyncFrameworkElement, public IAudioConsumer {
public:
    CancellationToken NavigationToken;
    pelmora::AudioPlayer* AudioPlayer() const override { return GetDataBagValue<pelmora::AudioPlayer>(*this); }

    virtual bool HasFadeIn() const { return true; }
    const Subject<>& ForegroundFadedIn() const { return _foregroundFadedIn; }
    Task<> FadeForegroundAsync(bool fadeIn);
    // Enters the state of the template's animator and waits for its end; a template without it has nothing to wait for.
    Task<> AnimationAsync(std::string state);

protected:
    engine::Animator* Animator() const { return GetComponent<engine::Animator>(); }
    virtual engine::CanvasGroup* ForegroundCanvasGroup() const { return GetComponent<engine::CanvasGroup>(); }
    // What has to be there before anything can be seen.
    virtual Task<> InitializeAsync(CancellationToken) { return CompletedTask(); }

    void AwakeInternal() override;
    Task<> OnDataContextChangedAsync(CancellationToken token) override;

private:
    Subject<> _foregroundFadedIn;
    std::optional<ObjectCounter> _counter;  // of the views of its class
};

// Linear, from what it is now.
Task<> FadeAsync(engine::CanvasGroup& group, float alpha, TimeSpan duration, CancellationToken token = {});

// Found in the data bag; gives the token of the page that is shown.
struct IPageNavigationTokenGetter {
    virtual CancellationToken GetPageNavigationToken() const = 0;

protected:
    ~IPageNavigationTokenGetter() = default;
};
// Of the page that an element belongs to. Work of an element without a page ends at once.
CancellationToken GetNavigationToken(const engine::Component& element);

}  // namespace pelmora
