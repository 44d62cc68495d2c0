// What the game calls itself, and the addresses that whoever publishes it sets here.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

namespace pelmora {

constexpr std::string_view kProductName = "Pelmora";
constexpr std::string_view kVersion = "0.1.0";
constexpr std::string_view kBuildNumber = "1";  // one more for each release
constexpr std::string_view kSupportMail = "support@pelmora.example";
constexpr std::string_view kStorePage = "";  // where players review it; empty: nobody is asked to

// For a build that talks to a server of its own; this game needs none.
enum class GameServer : int32_t { None = 0, Local = 1, Dev = 2, Test = 3 };
inline std::string_view GetUrl(GameServer server) {
    constexpr std::string_view urls[] = {"", "http://localhost:8080", "https://dev.pelmora.example",
                                         "https://test.pelmora.example"};
    if (size_t(server) < std::size(urls)) return urls[size_t(server)];
    throw std::invalid_argument(std::to_string(int32_t(server)) + " is unknow server.");
}

}  // namespace pelmora
