// The tables as they ship, for every test that needs real content.
#pragma once
#include "base/serializer.h"
#include "engine/assets.h"
#include "masterdata/master_repository.h"
#include "masterdata/master_tables.h"

namespace pelmora {

// "en", "zht", or "" for Japanese.
inline std::shared_ptr<const MasterRepository> LoadTables(const std::string& language) {
    engine::Assets assets(BINARY_DIR "/assets");
    return MasterRepository::Load(MessagePackSerializerFactory(), [&](const std::string& name) {
        auto bytes = language.empty() ? std::nullopt : assets.Bytes("Binary/" + language + "/" + name);
        return bytes ? bytes : assets.Bytes("Binary/" + name);
    });
}

inline const MasterRepository& Masters() {
    static const auto masters = LoadTables("en");
    return *masters;
}

}  // namespace pelmora
