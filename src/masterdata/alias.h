#pragma once
#include "base/record.h"

namespace pelmora {

// The names under which a run shows its unidentified items; it draws them from the first row.
struct AliasMaster {
    int32_t Id = 0;
    std::vector<std::string> Aliases;
    std::string Memo;
    FIELDS(Id, Aliases, Memo)
    REQUIRED(Aliases)
};

}  // namespace pelmora
