// The language of the game: which one it is, and the tables and texts in it.
#pragma once
#include "masterdata/language.h"
#include "navigation/dialog_group.h"
#include "texts/term_definition.h"

namespace pelmora {

class GameModel;

class LocalizationManager final : public ITermSource {
public:
    // At the first start the device's language ("ja", "en", "zh-TW") is taken and kept.
    LocalizationManager(GameModel& game, std::string_view systemLanguage);

    // False at the first start, until the title has asked the player.
    bool IsLanguageSelected = false;

    pelmora::LanguageCode LanguageCode() const override;
    const std::string& CurrentLanguageDisplayName() const;
    const std::vector<LanguageMaster>& LanguageMasters() const;
    void SaveLanguageCodeSetting(pelmora::LanguageCode code);

    DialogGroupRef DialogGroup;  // where the player is told that the progress is damaged

    // Loads the tables in a language; a table without texts is shared by all languages. Then loads the progress, which
    // refers to them.
    Task<> LoadMastersAsync(pelmora::LanguageCode code, CancellationToken token = {});
    Task<bool> LoadSyncResultAsync();  // the progress alone. False: an I/O error, which the player has been told of

    const std::string& GetTerm(std::string_view key) const override;

    // Of the current main scene, which also reloads its tables; without one, of the stored options.
    static pelmora::LanguageCode CurrentLanguageCode();
    static void SetCurrentLanguageCode(pelmora::LanguageCode code);

    static pelmora::LanguageCode DetectOSLanguageSetting(std::string_view systemLanguage);

private:
    GameModel& _game;
    bool _isIOErrorUntold = false;  // of the options, which are read before there is a text to tell it with
};

}  // namespace pelmora
