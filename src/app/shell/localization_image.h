// A picture that each language has for itself. In views:
//     <image with="localized" ja="ui/logo-ja" en="ui/logo-en" zht="ui/logo-zht"/>
#pragma once
#include "engine/graphic.h"
#include "masterdata/language.h"

namespace pelmora {

class LocalizationImage final : public engine::Component {
public:
    engine::SpriteRef Ja, En, Zht;
    void SetLanguageCode(LanguageCode code);  // of the whole game

protected:
    void Wake() override;  // from then on it follows the language of the main scene, if there is one

private:
    void OnLanguageCodeChanged(LanguageCode code);
    Subscription _language;
};

}  // namespace pelmora
