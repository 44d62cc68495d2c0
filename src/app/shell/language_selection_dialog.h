#pragma once
#include "masterdata/language.h"
#include "navigation/text_row.h"
#include "tasks/task.h"

namespace pelmora {

class LocalizationManager;

struct LanguageSelectionContentModel : TextRowModel {
    LanguageSelectionContentModel(const LanguageMaster& language, bool isOn)
        : TextRowModel(language.Name), Code(language.Code), IsOn(isOn) {}
    const LanguageCode Code;
    Property<bool> IsOn;
};

// Lists all languages. Answers with the selected one when the player confirms, else with none.
struct LanguageSelectionDialogModel : BindableBase {
    explicit LanguageSelectionDialogModel(const LocalizationManager& localization);
    const bool IsCancellable;  // not at the first start, which asks for the language
    std::vector<std::shared_ptr<LanguageSelectionContentModel>> ContentModels;
};

// Shows the language dialog and applies the choice. True when the page has to be shown again.
Task<bool> SelectLanguageAsync(LocalizationManager& localization, CancellationToken token);

}  // namespace pelmora
