#include "app/shell/localization_image.h"

#include "app/shell/main_scene.h"
#include "gamemodels/option_model.h"

namespace pelmora {

void LocalizationImage::Wake() {
    if (auto* scene = MainScene::Current())
        _language = scene->GameModel.OptionModel->LanguageCode.Changed().Subscribe(
            [this](LanguageCode code) { OnLanguageCodeChanged(code); });
    OnLanguageCodeChanged(LocalizationManager::CurrentLanguageCode());
}

void LocalizationImage::SetLanguageCode(LanguageCode code) {
    LocalizationManager::SetCurrentLanguageCode(code);
    OnLanguageCodeChanged(code);
}

void LocalizationImage::OnLanguageCodeChanged(LanguageCode code) {
    GetComponent<engine::Image>()->Picture = code == LanguageCode::En ? En : code == LanguageCode::Zht ? Zht : Ja;
}

}  // namespace pelmora
