#include "app/shell/language_selection_dialog.h"

#include <algorithm>

#include "app/shell/current_dialog_group.h"
#include "app/shell/localization_manager.h"
#include "engine/events.h"
#include "navigation/dialog_group.h"
#include "navigation/list_dialog.h"
#include "ui/game_pad_controller.h"
#include "ui/game_pad_scroll.h"

namespace pelmora {

LanguageSelectionDialogModel::LanguageSelectionDialogModel(const LocalizationManager& localization)
    : IsCancellable(localization.IsLanguageSelected) {
    for (const auto& language : localization.LanguageMasters())
        ContentModels.push_back(
            std::make_shared<LanguageSelectionContentModel>(language, language.Code == localization.LanguageCode()));
}

class LanguageSelectionContent final : public View<LanguageSelectionContentModel, CommonButton> {
    Part<engine::Text> _title{this, "title"};
    Part<> _on{this, "on"};
    void Bind(LanguageSelectionContentModel& row) override {
        Show(_title, row.Title);
        ShowIf(_on, row.IsOn);
    }
};
REGISTER_VIEW(LanguageSelectionContent, "Contents/LanguageSelectionContent");

class LanguageSelectionDialog final
    : public ListDialog<LanguageSelectionDialogModel, LanguageSelectionContentModel, LanguageCode> {
    Part<CommonButton> _ok{this, "ok"}, _close{this, "close"};
    DateTime _readable;

    void Bind(LanguageSelectionDialogModel& model) override {
        const auto chosen = std::ranges::find_if(model.ContentModels, [](auto& row) { return bool(row->IsOn); });
        ShowRows(model.ContentModels);
        SetCursor(size_t(chosen - model.ContentModels.begin()));
        Engine().Events().RestMouse();  // it still lies where the title was clicked, and chooses no language there
        ShowIf(_close, model.IsCancellable);
        // The first start asks unexpectedly, so a second press that was meant for the title confirms nothing.
        _readable = Engine().Now() + TimeSpan::FromSeconds(model.IsCancellable ? 0 : 1);
        OnClick(_ok, [this, &model] {
            // With keys or a pad, the lit row is the choice, ticked or not.
            const auto* selected = Engine().Events().Selected();
            const auto* lit = selected ? selected->GetComponent<LanguageSelectionContent>() : nullptr;
            if (lit) return Confirm(lit->ViewModel()->Code);
            for (const auto& row : model.ContentModels)
                if (row->IsOn) Confirm(row->Code);
        });
    }
    void Confirm(LanguageCode code) {
        if (Engine().Now() >= _readable) Close(code);
    }
    void OnChosen(LanguageSelectionContentModel& chosen) override {
        // The keyboard's cursor does not reach the button below.
        if (chosen.IsOn && GetDataBagValue<GamePadController>(*this)->IsInUse()) return Confirm(chosen.Code);
        for (const auto& row : ViewModel()->ContentModels) row->IsOn = row.get() == &chosen;
        _readable = {};  // a choice shows that the list was read
    }
};
REGISTER_VIEW(LanguageSelectionDialog, "Dialogs/LanguageSelectionDialog");

Task<bool> SelectLanguageAsync(LocalizationManager& localization, CancellationToken token) {
    const auto model = std::make_shared<LanguageSelectionDialogModel>(localization);
    const auto code =
        co_await ShowAsync<LanguageCode>(GetDialogGroup(), model, token, {.CanCloseExternally = model->IsCancellable});
    const bool isKept = localization.IsLanguageSelected && code == localization.LanguageCode();
    if (isKept || code == LanguageCode::Undefined) co_return false;
    localization.SaveLanguageCodeSetting(code);
    co_await localization.LoadMastersAsync(code, token);
    co_return true;
}

}  // namespace pelmora
