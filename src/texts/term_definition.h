// Texts in the player's language: TermDefinition::Common::Cancel(). They are looked up each time, so that a change of
// language shows at once. Names that end in Format have placeholders: Format(TermDefinition::DungeonPage::..., name).
//
// To add a text, add its row to content/tables/term_definition.json; its function comes with the next build.
#pragma once
#include <string>
#include <string_view>

namespace pelmora {

struct TermDefinition {
    static const std::string& Get(std::string_view key) noexcept;  // empty when there is none, or no game yet
#include "texts/terms.inc"
};

}  // namespace pelmora
