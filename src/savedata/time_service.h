#pragma once
#include <functional>
#include <future>
#include <optional>
#include <string>

#include "base/date_time.h"
#include "tasks/routine.h"

namespace pelmora {

// What time it is, whatever the player has made of the device's clock.
class TimeService {
public:
    // Asked beside the game until it has an answer. Empty: the device has to be believed.
    std::function<std::optional<DateTime>()> Source;

    std::optional<DateTime> GetNtpTime();  // nothing before there was an answer
    // Waits for an answer on its way, a second in the whole game: who is offline isn't kept at every arrival.
    Routine AnswerIterator();

    // Servers, separated by spaces, are asked one after the other, each for up to a second.
    static std::optional<DateTime> AskServers(const std::string& ntpServers);
    static std::optional<DateTime> GetNtpTime(const std::string& ntpServer, const std::string& port = "123");

private:
    bool IsAsking() const;
    std::shared_future<std::optional<TimeSpan>> _ahead;  // how far the time is ahead of the machine's uptime
    int _ticksToWait = kTicksPerSecond;
};

// By the device's calendar: what can be had once a day goes by it.
inline auto LocalDay(DateTime time) {
    return std::chrono::floor<std::chrono::days>(time.ToLocalTime());
}

}  // namespace pelmora
