#include "gamemodels/option_model.h"

#include "base/serializer.h"
#include "savedata/options.h"

namespace pelmora {

namespace {

constexpr const char* kFile = "config.dat";

// Every option and where it is stored.
constexpr std::tuple kOptions{std::pair(&OptionModel::BgmVolume, &ClientConfig::BgmVolume),
                              std::pair(&OptionModel::SeVolume, &ClientConfig::SeVolume),
                              std::pair(&OptionModel::VoiceVolume, &ClientConfig::VoiceVolume),
                              std::pair(&OptionModel::LanguageCode, &ClientConfig::LanguageCode),
                              std::pair(&OptionModel::IsLeftHanded, &ClientConfig::IsLeftHanded),
                              std::pair(&OptionModel::IsSignin, &ClientConfig::IsSignin),
                              std::pair(&OptionModel::IsDashModeDisabled, &ClientConfig::IsDashModeDisabled),
                              std::pair(&OptionModel::DefaultIsAutoDash, &ClientConfig::DefaultIsAutoDash),
                              std::pair(&OptionModel::IsUseGamePad, &ClientConfig::IsUseGamePad),
                              std::pair(&OptionModel::SwapButtons, &ClientConfig::IsSwapButtons)};
static_assert(std::tuple_size_v<decltype(kOptions)> == kFieldCount<ClientConfig>, "an option has no row");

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
    if (config->LanguageCode > LanguageCode::Zht) config->LanguageCode = LanguageCode;
    std::apply([&](const auto&... row) { ((this->*row.first = config.value().*row.second), ...); }, kOptions);
}

void OptionModel::SaveClientConfig() const {
    if (!_isSaving) return;
    ClientConfig config;
    std::apply([&](const auto&... row) { ((config.*row.second = (this->*row.first).Value()), ...); }, kOptions);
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
