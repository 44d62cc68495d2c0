#pragma once
#include <algorithm>
#include <string>

namespace pelmora {

// The place where two long texts begin to differ; empty when they don't.
//     EXPECT_EQ(Difference(expected, found), "");
inline std::string Difference(const std::string& expected, const std::string& found) {
    if (expected == found) return "";
    const auto at = size_t(std::max<ptrdiff_t>(0, std::ranges::mismatch(expected, found).in1 - expected.begin() - 40));
    return found.substr(at, 160) + "\n    instead of " + expected.substr(at, 160);
}

}  // namespace pelmora
