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

// Every language there is. The dialog answers with the one that is on when the player agrees, else with none.
struct LanguageSelectionDialogModel : BindableBase {
    explicit LanguageSelectionDialogModel(const LocalizationManager& localization);
    std::vector<std::shared_ptr<LanguageSelectionContentModel>> ContentModels;
};

// Lets the player choose, and gives the game that language. True when there is something to show anew.
Task<bool> SelectLanguageAsync(LocalizationManager& localization, CancellationToken token);

}  // namespace pelmora
