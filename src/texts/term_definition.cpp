#include "texts/term_definition.h"

namespace pelmora {

const std::string& TermDefinition::Get(std::string_view key) noexcept {
    static const std::string nothing;
    return Source ? Source->GetTerm(key) : nothing;
}

}  // namespace pelmora
