#include "navigation/dialog_group.h"

#include "engine/templates.h"
#include "navigation/dialog_manager.h"

namespace pelmora {

std::string DialogGroup::FilterName(std::string name) {
    for (const std::string_view ending : {"DialogModel", "ContentModel", "ViewModel"})
        if (name.ends_with(ending))
            for (size_t at; (at = name.find(ending)) != name.npos;) name.erase(at, ending.size());
    return name + "Dialog";
}

// A model without a registered dialog gets a placeholder dialog.
DialogBase& DialogGroup::Create(const BindableBase& dataContext, const DialogCreationOptions& options) {
    auto& parent = options.Parent ? *options.Parent : options.IsMainModal ? _mainObject : _pageObject;
    std::string name = FilterName(ShortName(typeid(dataContext)));
    if (!parent.Engine().Templates().Exists("Dialogs/" + name)) name = "CommonDialog";
    auto& dialog = DialogBase::Create(name, parent, options.AnimationPatternId);
    if (!options.DialogName.empty()) dialog.Name = options.DialogName;
    dialog.CanCloseExternally = options.CanCloseExternally;
    return dialog;
}

Task<> DialogGroup::ShowAsync(AnyModel dataContext, CancellationToken immediate, DialogCreationOptions options,
                              std::function<void(DialogBase&)> onClosing) {
    if (!dataContext) throw std::invalid_argument("a dialog without anything to show");
    const auto self = shared_from_this();
    auto& dialog = Create(*dataContext, options);
    const engine::Handle<DialogBase> alive = dialog;
    Scope covered;
    for (const auto& sibling : dialog.Object().Parent()->Children())
        if (auto* below = sibling->GetComponent<DialogBase>(); below && below != &dialog) covered += below->Suspend();
    CancellationTokenSource life(immediate, PageToken);
    std::exception_ptr error;
    try {
        const auto closing = dialog.Closing().Subscribe([&] {
            _manager.OnDialogClosing(dialog);
            if (onClosing) onClosing(dialog);
            _dialogClosing.OnNext({dialog, dataContext});
        });
        _dialogShowing.OnNext({dialog, dataContext});
        _manager.OnDialogShowing(_order, dialog);
        const auto easing = options.EasingToken.Register([alive] {
            if (alive) alive->Close();
        });
        co_await dialog.ShowAsync(dataContext, life.Token());
    } catch (...) {
        error = std::current_exception();
    }
    if (alive) dialog.Object().Destroy();
    life.Cancel();  // and with it whatever the dialog has started
    if (error) std::rethrow_exception(error);
}

Task<bool> ShowAsync(DialogGroupRef group, std::string description, CommonDialogMode mode,
                     std::vector<std::string> buttonLabels, TextAlignment alignment) {
    return ShowAsync(std::move(group), "", std::move(description), mode, std::move(buttonLabels), alignment);
}
Task<bool> ShowAsync(DialogGroupRef group, std::string title, std::string description, CommonDialogMode mode,
                     std::vector<std::string> buttonLabels, TextAlignment alignment) {
    const auto model = mode == CommonDialogMode::DangerCancel ? std::make_shared<DangerDialogModel>()
                                                              : std::make_shared<CommonDialogModel>();
    model->Title = std::move(title);
    model->Description = std::move(description);
    model->Mode = mode;
    model->ButtonLabels = std::move(buttonLabels);
    model->Alignment = alignment;
    return ShowAsync<bool>(std::move(group), model);
}

}  // namespace pelmora
