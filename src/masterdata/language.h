#pragma once
#include "base/record.h"

namespace pelmora {

enum class LanguageCode : int32_t { Undefined = 0, Ja = 1, En = 2, Zht = 3 };

enum class ClientPlatformType : int32_t { Ios = 1, Android = 2, WebPlayer = 3, Editor = 4 };

// A language that can be chosen.
struct LanguageMaster {
    LanguageCode Code{};
    std::string Name;
    FIELDS(Code, Name)
};
inline LanguageCode IdentityOf(const LanguageMaster& language) {
    return language.Code;
}

// A text of the interface, found by its key.
struct TermDefinitionMaster {
    std::string Key;
    std::string DisplayTerm;
    std::string Memo;
    FIELDS(Key, DisplayTerm, Memo)
    REQUIRED(Key)
};
inline std::string_view IdentityOf(const TermDefinitionMaster& term) {
    return term.Key;
}

// An id as one platform's games service knows it.
struct PlatformId {
    ClientPlatformType Platform{};
    std::string ItemId;
    FIELDS(Platform, ItemId)
};

}  // namespace pelmora
