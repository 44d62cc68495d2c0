#pragma once
#include "app/shell/social_controller.h"

namespace pelmora {

// Video capture of a replay, through the overlay of the games service.
class ReplayController {
public:
    explicit ReplayController(SocialController& social) : _social(social) {}

    // Needs no sign-in. Where it is false the player isn't asked about capture at all.
    bool IsCaptureSupported() const { return _social.Service() && _social.Service()->IsCaptureSupported(); }
    Task<bool> IsAvailableAsync() {
        co_await _social.AuthAsync(true);
        co_return IsCaptureSupported();
    }
    // Gives the error, or the empty text.
    Task<std::string> AndroidShowCaptureOverlayAsync() {
        if (!co_await IsAvailableAsync()) co_return "";
        const auto failure = co_await _social.Service()->ShowCaptureOverlayAsync();
        co_return failure ? "Error: " + *failure : "";
    }

    // Only the overlay records; the game itself never does.
    bool IsRecordingAvailable() const { return false; }
    Task<std::string> StartRecordingAsync() { return FromResult(std::string()); }
    Task<std::string> StopRecordingAsync() { return FromResult(std::string()); }
    bool Preview() { return false; }
    bool Discard() { return true; }

private:
    SocialController& _social;
};

}  // namespace pelmora
