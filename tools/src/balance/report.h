#pragma once
#include <string>

#include "career.h"

namespace pelmora::balance {

// A table of the dungeons, and for each where and by whom its runs were lost.
std::string Summarize(const std::vector<RunReport>& runs, int32_t careers, const MasterRepository& masters);

}  // namespace pelmora::balance
