// What the game calls itself, and the addresses that whoever publishes it sets here.
#pragma once
#include <string_view>

namespace pelmora {

constexpr std::string_view kProductName = "Pelmora";
constexpr std::string_view kVersion = "0.1.0";
constexpr std::string_view kBuildNumber = "1";  // one more for each release
constexpr std::string_view kSupportMail = "support@pelmora.example";
constexpr std::string_view kStorePage = "";  // where players review it; empty: nobody is asked to

}  // namespace pelmora
