// Dialogs. Each is a template of a few lines in content/views/Dialogs and a short class:
//     <Dialog title="@SellDialog.Title">
//       <text name="price"/>
//       <Buttons><CloseButton/><MainButton name="sell" text="@Common.Sell" pad="A"/></Buttons>
//     </Dialog>
//
//     class SellDialog final : public Dialog<SellDialogModel, bool> {
//         Part<engine::Text> _price{this, "price"};
//         Part<CommonButton> _sell{this, "sell"};
//         void Bind(SellDialogModel& model) override {
//             Show(_price, model.Price);
//             CloseOn(_sell, true);
//         }
//     };
//     REGISTER_VIEW(SellDialog, "Dialogs/SellDialog");
//
//     if (!co_await ShowAsync<bool>(GetDialogGroup(), std::make_shared<SellDialogModel>(item))) co_return;
//
// It opens with a sound, its CloseButton and the back key close it, and buttons also answer to the game pad's that they
// name.
#pragma once
#include "navigation/navigatable_view.h"
#include "ui/buttons.h"
#include "ui/view.h"

namespace pelmora {

class ContentCacheMap;

// Made and shown by a dialog group. Lives until the show has ended.
class DialogBase : public NavigatableViewBase {
public:
    DialogBase();
    std::string Name;
    bool CanCloseExternally = true;  // by the back key
    PlayListRef OpeningSound;
    float ShadeOverDialogs = .4f;  // how much of its shade lies over a dialog below it; over the page all does

    // From the template Dialogs/NAME. With a cache, one that was given back there is used again.
    static DialogBase& Create(const std::string& name, engine::SceneObject& parent, int32_t patternId = 0,
                              ContentCacheMap* cache = nullptr);
    virtual void OnReleasing();  // resets a closed dialog, so that it can be shown again

    // Ends when the dialog has closed; cancelled with its token, which closes it at once.
    Task<> ShowAsync(AnyModel dataContext, CancellationToken token);

    void Close();             // with the answer that it has now
    void CloseImmediately();  // without fading
    Task<> CloseAsync();
    void CloseAfter(TimeSpan delay);  // by itself

    // One flow at a time: the dialog takes no touch, pad button or back key while another dialog is open above it, and
    // while a flow given to RunFlow has not ended. The flow itself may close it.
    //     OnClick(_sell, [this] { RunFlow(SellAsync()); });
    void RunFlow(Task<> flow);  // a failure is reported to the program
    [[nodiscard]] Subscription Suspend();
    bool IsSuspended() const { return _suspensions > 0; }

    bool IsLoaded() const { return _isLoaded; }
    bool IsClosing() const { return _isClosing; }
    bool IsClosed() const { return _isClosed; }
    const Subject<>& DataContextChanging() const { return _dataContextChanging; }
    const Subject<>& Loaded() const { return _loaded; }    // it has faded in; not when it was closed before that
    const Subject<>& Closing() const { return _closing; }  // once each; what it answers is fixed from then on
    const Subject<>& Closed() const { return _closed; }    // it has faded away

protected:
    void AwakeInternal() override;
    void StartInternal() override;
    void OnDestroyInternal() override;
    engine::CanvasGroup* ForegroundCanvasGroup() const override;  // of the part called "window", before the shade

private:
    Task<> FadeBackgroundAsync(bool fadeIn);
    Task<> LoadAsync(AnyModel dataContext, CancellationToken token);
    void StartClosing();
    void OnClosed();
    engine::CanvasGroup& Background() const { return *GetComponent<engine::CanvasGroup>(); }
    bool _isLoaded = false, _isClosing = false, _isClosed = false;
    int32_t _suspensions = 0;
    Subject<> _dataContextChanging, _loaded, _closing, _closed;
};

template <class TResult>
struct IDialogResult {
    virtual TResult Result() const = 0;

protected:
    ~IDialogResult() = default;
};

template <class TResult>
class ResultDialogBase : public DialogBase, public IDialogResult<TResult> {
public:
    TResult Result() const override { return _result; }
    void Close(TResult result) {
        _result = std::move(result);
        DialogBase::Close();
    }
    void CloseImmediately(TResult result) {
        _result = std::move(result);
        DialogBase::CloseImmediately();
    }
    using DialogBase::Close, DialogBase::CloseImmediately;
    void OnReleasing() override {
        DialogBase::OnReleasing();
        _result = TResult{};
    }

private:
    TResult _result{};
};

// Without a result it only shows something.
template <class Model, class TResult = void>
class Dialog : public View<Model, ResultDialogBase<TResult>> {
protected:
    void CloseOn(const Part<CommonButton>& button, TResult result) {
        this->OnClick(button, [this, result] { this->Close(result); });
    }
};
template <class Model>
class Dialog<Model, void> : public View<Model, DialogBase> {
protected:
    void CloseOn(const Part<CommonButton>& button) {
        this->OnClick(button, [this] { this->Close(); });
    }
};

}  // namespace pelmora
