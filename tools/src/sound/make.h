// Makes every sound that is older than its source, and judges all of them.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace pelmora::sound {

// Returns what is wrong, a line each. Errors in the sources are thrown.
std::vector<std::string> MakeSounds(const std::filesystem::path& content, const std::filesystem::path& out);

}  // namespace pelmora::sound
