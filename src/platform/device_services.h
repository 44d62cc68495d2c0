// Small services of the device.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "masterdata/language.h"

namespace pelmora {

namespace engine {
class Device;
}

constexpr ClientPlatformType kCurrentPlatformType = ClientPlatformType::Editor;  // whatever is no phone and no browser

// What the games service of this platform calls it.
std::optional<std::string> CurrentPlatformId(const std::vector<PlatformId>& ids);

// Where the player's agreement to the use of personal data must be asked. Unknown regions count.
bool IsRequestLocationInEeaOrUnknown(const std::string& region);

// The game's page in a store.
class ReviewManager {
public:
    ReviewManager(engine::Device& device, std::string storePage) : _device(device), _storePage(std::move(storePage)) {}
    bool IsAvailable() const { return !_storePage.empty(); }
    void Request() const;

private:
    engine::Device& _device;
    std::string _storePage;
};

// For the parts of an address: everything but letters, digits and -._~ as %XX.
std::string EscapeUriData(std::string_view text);

}  // namespace pelmora
