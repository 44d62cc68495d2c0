// What the player has set on this device. Setting something tells everybody who follows it; SaveClientConfig keeps it.
//     options.IsLeftHanded = true;
//     scope += options.IsLeftHanded.Subscribe([](bool isLeftHanded) { ... });  // told at once, then on every change
#pragma once
#include <memory>

#include "masterdata/language.h"
#include "storage/storage.h"
#include "tasks/events.h"

namespace pelmora {

class OptionModel {
public:
    explicit OptionModel(std::shared_ptr<IStorage> storage);

    Property<float> BgmVolume{1.f}, SeVolume{1.f}, VoiceVolume{1.f};
    Property<pelmora::LanguageCode> LanguageCode;
    Property<bool> IsLeftHanded;
    Property<bool> IsSignin{true};  // to the games service, at the start
    Property<bool> IsDashModeDisabled;
    Property<bool> DefaultIsAutoDash{true};
    Property<bool> IsUseGamePad{true};  // the keyboard always is
    Property<bool> SwapButtons;

    void SaveClientConfig() const;
    // Not when the file could not be read: then the values are the defaults, and the file stays as it is.
    bool IsSaving() const { return _isSaving; }
    void StopSaving() { _isSaving = false; }
    void Delete() const;  // what is stored; the values stay

    bool GetGdprAgreed() const;  // false when its file cannot be read
    void SetGdprAgreed() const;

private:
    std::shared_ptr<IStorage> _storage;
    bool _isSaving = true;
};

}  // namespace pelmora
