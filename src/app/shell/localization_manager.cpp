#include "app/shell/localization_manager.h"

#include "app/shell/main_scene.h"
#include "base/serializer.h"
#include "engine/assets.h"
#include "engine/text.h"
#include "gamemodels/game_model.h"
#include "gamemodels/option_model.h"
#include "texts/terms/common.h"

namespace pelmora {

namespace {
const std::string kNothing;

OptionModel StoredOptions() {
    return OptionModel(LocalFolderStorage(engine::Engine::Current().Options().dataFolder).OpenFolder("Cache"));
}
}  // namespace

LocalizationManager::LocalizationManager(GameModel& game, std::string_view systemLanguage) : _game(game) {
    auto& options = *game.OptionModel;
    IsLanguageSelected = options.LanguageCode != LanguageCode::Undefined;
    _isIOErrorUntold = !options.IsSaving();
    if (IsLanguageSelected) return;
    options.LanguageCode = DetectOSLanguageSetting(systemLanguage);
    try {
        options.SaveClientConfig();
    } catch (const std::exception&) {
        _isIOErrorUntold = true;
    }
}

LanguageCode LocalizationManager::DetectOSLanguageSetting(std::string_view systemLanguage) {
    if (systemLanguage.starts_with("ja")) return LanguageCode::Ja;
    return systemLanguage.starts_with("zh") ? LanguageCode::Zht : LanguageCode::En;
}

LanguageCode LocalizationManager::LanguageCode() const {
    return _game.OptionModel->LanguageCode;
}
const std::string& LocalizationManager::CurrentLanguageDisplayName() const {
    const auto* language = _game.Masters()->GetLanguage(LanguageCode());
    return language ? language->Name : kNothing;
}
const std::vector<LanguageMaster>& LocalizationManager::LanguageMasters() const {
    return _game.Masters()->Languages();
}

void LocalizationManager::SaveLanguageCodeSetting(pelmora::LanguageCode code) {
    auto& options = *_game.OptionModel;
    const auto before = LanguageCode();
    options.LanguageCode = code;
    try {
        options.SaveClientConfig();
    } catch (const std::exception&) {
        options.LanguageCode = before;  // the tables stay those of this language
        throw;
    }
    IsLanguageSelected = true;
}

LanguageCode LocalizationManager::CurrentLanguageCode() {
    const auto* scene = MainScene::Current();
    return scene ? scene->LocalizationManager.LanguageCode() : StoredOptions().LanguageCode.Value();
}

void LocalizationManager::SetCurrentLanguageCode(pelmora::LanguageCode code) {
    if (auto* scene = MainScene::Current()) {
        scene->LocalizationManager.SaveLanguageCodeSetting(code);
        scene->LocalizationManager.LoadMastersAsync(code).FireAndForget();
    } else {
        auto options = StoredOptions();
        options.LanguageCode = code;
        options.SaveClientConfig();
    }
}

Task<> LocalizationManager::LoadMastersAsync(pelmora::LanguageCode code, CancellationToken token) {
    if (token.IsCancellationRequested()) co_return;
    auto& engine = engine::Engine::Current();
    const std::string own = code == LanguageCode::En    ? "Binary/en/"
                            : code == LanguageCode::Zht ? "Binary/zht/"
                                                        : "Binary/";
    _game.SetMasters(MasterRepository::Load(MessagePackSerializerFactory(), [&](const std::string& name) {
        auto bytes = engine.Assets().Bytes(own + name);
        return bytes ? bytes : engine.Assets().Bytes("Binary/" + name);
    }));
    engine.Fonts().Face = code == LanguageCode::Zht ? engine::FontFace::TraditionalChinese : engine::FontFace::Japanese;
    co_await LoadSyncResultAsync();
}

Task<bool> LocalizationManager::LoadSyncResultAsync() {
    using Texts = TermDefinition::Common;
    bool isLoaded = true, isDamaged = false;
    try {
        isDamaged = !_game.LoadSyncResult();
    } catch (const std::exception&) {
        isLoaded = false;
    }
    if (isDamaged) co_await ShowAsync(DialogGroup, Texts::Error(), Texts::SaveDataDamagedDescription());
    if (std::exchange(_isIOErrorUntold, false) || !isLoaded)
        co_await ShowAsync(DialogGroup, Texts::Error(), Texts::IOErrorMessage());
    co_return isLoaded;
}

const std::string& LocalizationManager::GetTerm(std::string_view key) const {
    const auto* masters = _game.Masters();
    const auto* term = masters ? masters->GetTermDefinition(key) : nullptr;
    return term ? term->DisplayTerm : kNothing;
}

}  // namespace pelmora
