#include "gamemodels/option_model.h"

#include "base/serializer.h"
#include "savedata/options.h"

namespace pelmora {

namespace {

constexpr const char* kFile = "config.dat";

// A malformed file is set aside, so that the game starts as on its first day.
std::optional<ClientConfig> Load(IStorage& folder) {
    const auto text = ReadString(folder, kFile);
    if (!text || text->empty()) return {};
    try {
        return DeserializeFromBytes<ClientConfig>(JsonSerializerFactory(), *text);
    } catch (const FormatException&) {
        const std::string damaged = std::string(kFile) + ".damaged";
        folder.Delete(damaged);
        folder.Move(kFile, damaged);
        return {};
    }
}

}  // namespace

OptionModel::OptionModel(std::shared_ptr<IStorage> storage) : _storage(std::move(storage)) {
    std::optional<ClientConfig> config;
    try {
        config = Load(*_storage->OpenFolder("Option"));
    } catch (const std::exception&) {
        StopSaving();
    }
    if (!config) return;
    BgmVolume = float(config->BgmVolume);
    SeVolume = float(config->SeVolume);
    VoiceVolume = float(config->VoiceVolume);
    if (config->LanguageCode <= LanguageCode::Zht) LanguageCode = config->LanguageCode;
    IsLeftHanded = config->IsLeftHanded;
    IsSignin = config->IsSignin;
    IsDashModeDisabled = config->IsDashModeDisabled;
    DefaultIsAutoDash = config->DefaultIsAutoDash;
    IsUseGamePad = config->IsUseGamePad;
    SwapButtons = config->IsSwapButtons;
}

void OptionModel::SaveClientConfig() const {
    if (!_isSaving) return;
    const ClientConfig config{.BgmVolume = BgmVolume,
                              .SeVolume = SeVolume,
                              .VoiceVolume = VoiceVolume,
                              .LanguageCode = LanguageCode,
                              .IsLeftHanded = IsLeftHanded,
                              .IsSignin = IsSignin,
                              .IsDashModeDisabled = IsDashModeDisabled,
                              .DefaultIsAutoDash = DefaultIsAutoDash,
                              .IsUseGamePad = IsUseGamePad,
                              .IsSwapButtons = SwapButtons};
    _storage->OpenFolder("Option")->Write(kFile, ToJson(config));
}

void OptionModel::Delete() const {
    DeleteAll(*_storage->OpenFolder("Option"));
}

bool OptionModel::GetGdprAgreed() const {
    try {
        const auto text = ReadString(*_storage->OpenFolder("Gdpr"), "gdpr.dat");
        const auto gdpr = text ? DeserializeFromBytes<Gdpr>(JsonSerializerFactory(), *text) : std::nullopt;
        return gdpr && gdpr->Agreed;
    } catch (const std::exception&) {
        return false;
    }
}

void OptionModel::SetGdprAgreed() const {
    _storage->OpenFolder("Gdpr")->Write("gdpr.dat", ToJson(Gdpr{.Agreed = true}));
}

}  // namespace pelmora
