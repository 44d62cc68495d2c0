#include "savedata/time_service.h"

#include <netdb.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <array>
#include <memory>
#include <sstream>
#include <thread>

#include "engine/engine.h"

namespace pelmora {

namespace {
// Nobody can set it, and it goes on while the machine sleeps.
DateTime Uptime() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return {time.tv_sec * DateTime::kTicksPerSecond};
}
}  // namespace

std::optional<DateTime> TimeService::GetNtpTime() {
    if (!Source) return engine::Engine::Current().Date();
    if (IsAsking()) return {};
    if (const auto ahead = _ahead.valid() ? _ahead.get() : std::nullopt) return Uptime() + *ahead;
    std::packaged_task<std::optional<TimeSpan>()> ask([source = Source]() -> std::optional<TimeSpan> {
        if (const auto time = source()) return *time - Uptime();
        return {};
    });
    _ahead = ask.get_future();
    std::thread(std::move(ask)).detach();  // it may wait for a name server when the game ends
    return {};
}

bool TimeService::IsAsking() const {
    return _ahead.valid() && _ahead.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

Routine TimeService::AnswerIterator() {
    for (GetNtpTime(); IsAsking() && _ticksToWait > 0; _ticksToWait--) co_await NextFrame();
}

std::optional<DateTime> TimeService::AskServers(const std::string& ntpServers) {
    std::istringstream names(ntpServers);
    for (std::string name; names >> name;)
        if (const auto time = GetNtpTime(name)) return time;
    return {};
}

std::optional<DateTime> TimeService::GetNtpTime(const std::string& ntpServer, const std::string& port) {
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM;
    if (getaddrinfo(ntpServer.c_str(), port.c_str(), &wanted, &found) != 0) return {};
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> address(found, freeaddrinfo);

    struct Socket {
        int Id = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        ~Socket() { close(Id); }
    } const client;
    const timeval second{1, 0};
    setsockopt(client.Id, SOL_SOCKET, SO_RCVTIMEO, &second, sizeof second);
    std::array<uint8_t, 48> packet{0x0B};  // version 1, from a client
    // Connected, so that nobody else's answer counts. A program that is stopped and continued wakes from recv.
    if (connect(client.Id, address->ai_addr, address->ai_addrlen) != 0 ||
        send(client.Id, packet.data(), packet.size(), 0) != ssize_t(packet.size()) ||
        TEMP_FAILURE_RETRY(recv(client.Id, packet.data(), packet.size(), 0)) < 44)
        return {};
    // Mode 4 is a server's reply. Stratum 0 is a refusal, 16 a clock that was never set.
    const int mode = packet[0] & 7, stratum = packet[1];
    if (mode != 4 || stratum < 1 || stratum > 15) return {};
    const uint32_t seconds =
        uint32_t(packet[40]) << 24 | uint32_t(packet[41]) << 16 | uint32_t(packet[42]) << 8 | uint32_t(packet[43]);
    if (seconds == 0) return {};  // the server has no time
    // The count begins anew in February 2036. A low one is from then, since in 1968 there were no such servers.
    const int64_t since1900 = seconds + (seconds < 0x8000'0000 ? int64_t(1) << 32 : 0);
    return DateTime{DateTime::Earliest.Ticks + since1900 * DateTime::kTicksPerSecond};
}

}  // namespace pelmora
