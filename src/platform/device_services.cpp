/*
 * Answers small questions about the device and opens the store page. The functions keep no state;
 * ReviewManager only borrows the device, which must outlive it.
 */
#include "platform/device_services.h"

#include <algorithm>
#include <cctype>

#include "engine/device.h"

namespace pelmora {

std::optional<std::string> CurrentPlatformId(const std::vector<PlatformId>& ids) {
    const auto found = std::ranges::find(ids, kCurrentPlatformType, &PlatformId::Platform);
    // The first entry for this platform wins, and an empty result means that none is listed.
    return found == ids.end() ? std::nullopt : std::optional(found->ItemId);
}

// Greece and the United Kingdom have two codes each, the EU's and the ISO one.
bool IsRequestLocationInEeaOrUnknown(const std::string& region) {
    constexpr std::string_view countries[] = {"BE", "EL", "GR", "LT", "PT", "BG", "ES", "LU", "RO", "CZ", "FR", "HU",
                                              "SI", "DK", "HR", "MT", "SK", "DE", "IT", "NL", "FI", "EE", "CY", "AT",
                                              "SE", "IE", "LV", "PL", "UK", "GB", "CH", "NO", "IS", "LI"};
    // The comparison is exact, so "DE" matches and "de" does not.
    return region.empty() || std::ranges::find(countries, region) != std::end(countries);
}

void ReviewManager::Request() const {
    if (IsAvailable()) _device.OpenUrl(_storePage);
}

std::string EscapeUriData(std::string_view text) {
    constexpr const char* digits = "0123456789ABCDEF";
    std::string escaped;
    for (const auto c : text) {
        const auto byte = static_cast<unsigned char>(c);
        // The unsigned byte keeps isalnum within its valid range. UTF-8 is escaped byte by byte:
        // "é" becomes "%C3%A9", a space "%20".
        if (byte < 128 && (std::isalnum(byte) || std::string_view("-._~").find(c) != std::string_view::npos))
            escaped += c;
        else
            escaped += {'%', digits[byte >> 4], digits[byte & 15]};
    }
    return escaped;
}

}  // namespace pelmora
