#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"

namespace pelmora {

// What time it is, whatever the player has made of the device's clock. The servers are the build setting
// PELMORA_NTP_SERVERS; without any, the device has to be believed.
class TimeService {
public:
    TimeService();
    std::vector<std::string> NtpServers;  // asked one after the other, each for up to a second

    std::optional<DateTime> GetNtpTime() const;
    static std::optional<DateTime> GetNtpTime(const std::string& ntpServer, const std::string& port = "123");
};

// By the device's calendar: what can be had once a day goes by it.
inline auto LocalDay(DateTime time) {
    return std::chrono::floor<std::chrono::days>(time.ToLocalTime());
}

}  // namespace pelmora
