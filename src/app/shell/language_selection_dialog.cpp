#include "app/shell/language_selection_dialog.h"

#include <algorithm>

#include "app/shell/current_dialog_group.h"
#include "app/shell/localization_manager.h"
#include "navigation/dialog_group.h"
#include "navigation/list_dialog.h"
#include "ui/game_pad_controller.h"
#include "ui/game_pad_scroll.h"

namespace pelmora {

LanguageSelectionDialogModel::LanguageSelectionDialogModel(const LocalizationManager& localization) {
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
    Part<CommonButton> _ok{this, "ok"};
    void Bind(LanguageSelectionDialogModel& model) override {
        const auto chosen = std::ranges::find_if(model.ContentModels, [](auto& row) { return bool(row->IsOn); });
        ShowRows(model.ContentModels);
        SetCursor(size_t(chosen - model.ContentModels.begin()));
        OnClick(_ok, [this, &model] {
            for (const auto& row : model.ContentModels)
                if (row->IsOn) Close(row->Code);
        });
    }
    void OnChosen(LanguageSelectionContentModel& chosen) override {
        // The keyboard's cursor does not reach the button below.
        if (chosen.IsOn && GetDataBagValue<GamePadController>(*this)->IsInUse()) return Close(chosen.Code);
        for (const auto& row : ViewModel()->ContentModels) row->IsOn = row.get() == &chosen;
    }
};
REGISTER_VIEW(LanguageSelectionDialog, "Dialogs/LanguageSelectionDialog");

Task<bool> SelectLanguageAsync(LocalizationManager& localization, CancellationToken token) {
    const auto code = co_await ShowAsync<LanguageCode>(
        GetDialogGroup(), std::make_shared<LanguageSelectionDialogModel>(localization), token);
    const bool isKept = localization.IsLanguageSelected && code == localization.LanguageCode();
    if (isKept || code == LanguageCode::Undefined) co_return false;
    localization.SaveLanguageCodeSetting(code);
    co_await localization.LoadMastersAsync(code, token);
    co_return true;
}

}  // namespace pelmora
