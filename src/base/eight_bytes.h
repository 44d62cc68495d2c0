// Eight characters at a time, for the codecs: branches on each of them would cost more than all the arithmetic here.
#pragma once
#include <bit>
#include <cstdint>
#include <cstring>

namespace pelmora::eight {

static_assert(std::endian::native == std::endian::little, "the first character is the lowest byte");

constexpr uint64_t All(uint8_t byte) {
    return 0x0101010101010101u * byte;
}

inline uint64_t Load(const char* text) {
    uint64_t bytes;
    std::memcpy(&bytes, text, 8);
    return bytes;
}
inline void Store(char* text, uint64_t bytes) {
    std::memcpy(text, &bytes, 8);
}

// These mark the high bit of each byte that is meant. Only the first mark counts: a mark may spoil those behind it.
constexpr uint64_t Zeros(uint64_t bytes) {
    return (bytes - All(1)) & ~bytes & All(0x80);
}
constexpr uint64_t Equal(uint64_t bytes, char c) {
    return Zeros(bytes ^ All(uint8_t(c)));
}
constexpr uint64_t Below(uint64_t bytes, uint8_t limit) {
    return (bytes - All(limit)) & ~bytes & All(0x80);
}
constexpr uint64_t NoDigits(uint64_t bytes) {
    bytes ^= All('0');
    return (bytes + All(0x76) | bytes) & All(0x80);
}
constexpr int First(uint64_t marks) {
    return std::countr_zero(marks) / 8;
}  // 8 when there is none

// The number that the first 1 to 8 digits make.
constexpr uint64_t ParseDigits(uint64_t text, int count) {
    text = (text & All(0x0f)) << (64 - 8 * count);
    text = text * 2561 >> 8 & 0x00ff00ff00ff00ff;
    text = text * 6553601 >> 16 & 0x0000ffff0000ffff;
    return text * 42949672960001 >> 32;
}

// The digits of a number below 100,000,000, with leading zeros, as numbers and not yet as characters.
constexpr uint64_t Digits(uint32_t number) {
    uint64_t d = number / 10000 | uint64_t(number % 10000) << 32;
    uint64_t tens = (d * 10486 >> 20) & 0x0000007f0000007f;
    d = tens | (d - tens * 100) << 16;
    tens = (d * 103 >> 10) & 0x000f000f000f000f;
    return tens | (d - tens * 10) << 8;
}

}  // namespace pelmora::eight
