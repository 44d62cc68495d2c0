// A benchmark prints a line a goal: name, ours, the peer's or nothing, their ratio, the goal, and whether it is met.
#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>

namespace bench {

// Nanoseconds of one call, in the best of some rounds; whatever else the machine does only makes rounds slower.
template <class F>
double Time(F&& work) {
    using Clock = std::chrono::steady_clock;
    const auto begin = Clock::now();
    int64_t calls = 0;
    do work(), ++calls;
    while (Clock::now() - begin < std::chrono::milliseconds(10));
    return double((Clock::now() - begin).count()) / double(calls);
}

inline void Print(const char* name, double ours, const char* unit, double peer, double reached, double goal) {
    std::printf("%-34s %9.3f %-3s ", name, ours, unit);
    if (peer > 0)
        std::printf("%9.3f %-3s %6.2f", peer, unit, reached);
    else
        std::printf("%20s", "");
    std::printf("   goal %5.2f   %s\n", goal, reached <= goal ? "ok" : "short");
    std::fflush(stdout);
}

// Both take turns. The goal is the most that ours may take of the peer's time.
template <class Ours, class Peer>
void Against(const char* name, double goal, Ours&& ours, Peer&& peer) {
    double a = 1e99, b = 1e99;
    for (int round = 0; round < 40; round++) {
        a = std::min(a, Time(ours));
        b = std::min(b, Time(peer));
    }
    Print(name, a / 1e6, "ms", b / 1e6, a / b, goal);
}

// The goal is in nanoseconds a step, of which one call does many.
template <class Work>
void Within(const char* name, double goal, int steps, Work&& work) {
    double best = 1e99;
    for (int round = 0; round < 40; round++) best = std::min(best, Time(work) / steps);
    Print(name, best, "ns", 0, best, goal);
}

template <class T>
void Keep(const T& value) {  // the compiler must believe that somebody looks at it
    asm volatile("" : : "g"(&value) : "memory");
}

}  // namespace bench
