// Texts in the player's language: TermDefinition::Common::Cancel(). They are looked up each time, so that a change of
// language shows at once. Names that end in Format have placeholders: Format(TermDefinition::DungeonPage::..., name).
//
// The build makes a header for each group of texts: texts/terms/common.h holds TermDefinition::Common. Only sources
// include them, so that a new text compiles little. A new text is a row in content/tables/term_definition.json.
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

namespace TermDefinition {
inline const ITermSource* Source = nullptr;             // of the current main scene, which sets it
const std::string& Get(std::string_view key) noexcept;  // empty when there is none, or no game yet
LanguageCode Language() noexcept;                       // of the texts; Undefined while there is no game
}  // namespace TermDefinition

using Term = const std::string& (*)();  // one of these functions, to be called later

}  // namespace pelmora
