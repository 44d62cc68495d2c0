// One spelling for each everyday Japanese word; content/bible.md has the rule.
#pragma once
#include <string>

// What is wrong: "writes からっぽ, which is 空っぽ here". Empty when nothing is.
std::string FindOtherSpelling(const std::string& japanese);
