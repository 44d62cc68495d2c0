#include "savedata/time_service.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <thread>

namespace pelmora {
namespace {

// Answers one question with a packet of that length, whose clock shows these seconds. First it sends who asks signals.
std::optional<DateTime> AskAServerThatSays(uint32_t seconds, size_t length = 48, uint8_t mode = 4, uint8_t stratum = 2,
                                           int signals = 0) {
    const int server = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(server, reinterpret_cast<sockaddr*>(&address), size), 0);
    getsockname(server, reinterpret_cast<sockaddr*>(&address), &size);
    std::thread answer([&, asking = pthread_self()] {
        uint8_t packet[48]{};
        sockaddr_in client{};
        socklen_t clientSize = sizeof client;
        EXPECT_EQ(recvfrom(server, packet, sizeof packet, 0, reinterpret_cast<sockaddr*>(&client), &clientSize), 48);
        EXPECT_EQ(packet[0], 0x0B);
        while (signals-- > 0) {
            pthread_kill(asking, SIGUSR1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        packet[0] = 0x08 | mode, packet[1] = stratum;
        for (int i = 0; i < 4; i++) packet[40 + i] = uint8_t(seconds >> (24 - 8 * i));
        sendto(server, packet, length, 0, reinterpret_cast<sockaddr*>(&client), clientSize);
    });
    const auto time = TimeService::GetNtpTime("127.0.0.1", std::to_string(ntohs(address.sin_port)));
    answer.join();
    close(server);
    return time;
}

TEST(TimeService, CountsSecondsFrom1900) {
    const auto day = DateTime::FromUtc(std::chrono::local_days(std::chrono::year(2021) / 7 / 1));
    EXPECT_EQ(AskAServerThatSays(3'834'086'400), day);
    EXPECT_EQ(AskAServerThatSays(1), *AskAServerThatSays(0xFFFFFFFF) + TimeSpan::FromSeconds(2));  // in 2036
    EXPECT_FALSE(AskAServerThatSays(3'834'086'400, 43));
    EXPECT_FALSE(AskAServerThatSays(0));
    EXPECT_FALSE(TimeService::GetNtpTime("127.0.0.1", "9"));
}

TEST(TimeService, BelievesOnlyAServerWhoseClockIsSet) {
    const std::tuple<uint8_t, uint8_t, bool> replies[] = {
        {4, 1, true}, {4, 15, true}, {4, 0, false}, {4, 16, false}, {3, 2, false}};
    for (const auto& [mode, stratum, isBelieved] : replies)
        EXPECT_EQ(AskAServerThatSays(0xFFFFFFFF, 48, mode, stratum).has_value(), isBelieved)
            << +mode << " " << +stratum;
}

TEST(TimeService, HearsTheAnswerAfterASignal) {
    std::signal(SIGUSR1, [](int) {});
    EXPECT_TRUE(AskAServerThatSays(0xFFFFFFFF, 48, 4, 2, 5));
}

}  // namespace
}  // namespace pelmora
