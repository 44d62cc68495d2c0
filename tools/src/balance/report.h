#pragma once
#include <string>

#include "career.h"

namespace pelmora::balance {

// A table of the dungeons, and for each where and by whom its runs were lost.
std::string Summarize(const std::vector<RunReport>& runs, int32_t careers, const MasterRepository& masters);

// The goals, and under them how often each player clears the story's dungeons at the first try, and ends the story.
std::string ComparisonHead();
std::string ComparisonRow(const Person& person, const std::vector<RunReport>& runs, int32_t careers);

}  // namespace pelmora::balance
