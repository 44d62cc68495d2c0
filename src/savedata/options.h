#pragma once
#include "base/record.h"
#include "masterdata/language.h"

namespace pelmora {

// What the player has set on this device. Older files lack newer fields, so a new option must be off by default.
struct ClientConfig {
    double BgmVolume = 0;
    double SeVolume = 0;
    double VoiceVolume = 0;
    pelmora::LanguageCode LanguageCode{};
    bool IsLeftHanded = false;
    bool IsSignin = false;
    bool IsDashModeDisabled = false;
    bool DefaultIsAutoDash = false;
    bool IsUseGamePad = false;
    bool IsSwapButtons = false;
    FIELDS(BgmVolume, SeVolume, VoiceVolume, LanguageCode, IsLeftHanded, IsSignin, IsDashModeDisabled,
           DefaultIsAutoDash, IsUseGamePad, IsSwapButtons)
};

// Whether the player agreed to the handling of personal data.
struct Gdpr {
    bool Agreed = false;
    FIELDS(Agreed)
};

}  // namespace pelmora
