// Texts in the player's language: TermDefinition::Common::Cancel(). They are looked up each time, so that a change of
// language shows at once. Names that end in Format have placeholders: Format(TermDefinition::DungeonPage::..., name).
//
// To add a text, add its row to content/tables/term_definition.json; its function comes with the next build.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace pelmora {

enum class LanguageCode : int32_t;

// Knows the player's language and its texts.
struct ITermSource {
    virtual const std::string& GetTerm(std::string_view key) const = 0;  // empty when there is none
    virtual pelmora::LanguageCode LanguageCode() const = 0;

protected:
    ~ITermSource() = default;
};

struct TermDefinition {
    static inline const ITermSource* Source = nullptr;             // of the current main scene, which sets it
    static const std::string& Get(std::string_view key) noexcept;  // empty when there is none, or no game yet
#include "texts/terms.inc"
};

using Term = const std::string& (*)();  // one of these functions, to be called later

}  // namespace pelmora
