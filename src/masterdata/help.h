#pragma once
#include "base/record.h"
#include "masterdata/masters.h"

namespace pelmora {

struct TipsMaster;

struct HelpMaster {
    int32_t Id = 0;
    std::string Title;
    std::optional<int32_t> DramaMasterId;
    std::optional<int32_t> TipsMasterId;
    bool IsRepeat = false;
    std::string Memo;
    FIELDS(Id, Title, DramaMasterId, TipsMasterId, IsRepeat, Memo)
    MASTERS
    const pelmora::TipsMaster* TipsMaster() const;
};

struct TipsMaster {
    int32_t Id = 0;
    std::string Title;
    std::string Description;
    std::string Memo;
    FIELDS(Id, Title, Description, Memo)
};

}  // namespace pelmora
