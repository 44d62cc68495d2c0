#pragma once
#include "base/record.h"

namespace pelmora {

struct HelpMaster {
    int32_t Id = 0;
    std::string Title;
    std::optional<int32_t> DramaMasterId;
    std::optional<int32_t> TipsMasterId;
    bool IsRepeat = false;
    std::string Memo;
    FIELDS(Id, Title, DramaMasterId, TipsMasterId, IsRepeat, Memo)
};

struct TipsMaster {
    int32_t Id = 0;
    std::string Title;
    std::string Description;
    std::string Memo;
    FIELDS(Id, Title, Description, Memo)
};

}  // namespace pelmora
