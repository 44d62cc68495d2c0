#include "texts/term_definition.h"

namespace pelmora {

const std::string& TermDefinition::Get(std::string_view key) noexcept {
    static const std::string nothing;
    return Source ? Source->GetTerm(key) : nothing;
}
LanguageCode TermDefinition::Language() noexcept {
    return Source ? Source->LanguageCode() : LanguageCode{};
}

}  // namespace pelmora
