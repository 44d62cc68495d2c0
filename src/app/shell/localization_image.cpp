#include "app/shell/localization_image.h"

#include "app/shell/main_scene.h"

namespace pelmora {

void LocalizationImage::Wake() {
    _language = MainScene::Current()->GameModel.OptionModel.LanguageCode.Subscribe(
        [this](LanguageCode code) { OnLanguageCodeChanged(code); });
}

void LocalizationImage::OnLanguageCodeChanged(LanguageCode code) {
    GetComponent<engine::Image>()->Picture = code == LanguageCode::En ? En : code == LanguageCode::Zht ? Zht : Ja;
}

}  // namespace pelmora
