#include "masterdata/status_type.h"

#include <bit>

#include "base/format_exception.h"

namespace pelmora {

std::vector<StoredStatus> ParseStoredStatuses(const std::vector<int32_t>& data) {
    std::vector<StoredStatus> statuses;
    for (std::size_t at = 1; at < data.size();) {
        const auto count = std::size_t(data[at++]);
        if (count < 2 || count > data.size() - at) throw FormatException("a status is cut off");
        const auto* values = &data[at];
        if (!std::has_single_bit(uint32_t(values[0]))) throw FormatException("no such status");
        statuses.push_back({StatusType(values[0]), values[1], {values + 2, values + count}});
        at += count;
    }
    return statuses;
}

}  // namespace pelmora
