#include "base/random.h"

#include <cstdlib>

#include "base/format_exception.h"

namespace pelmora {

namespace {

// States are stored as little-endian words.
std::vector<uint8_t> WriteWords(std::span<const uint32_t> words) {
    std::vector<uint8_t> bytes;
    for (const uint32_t word : words)
        for (int shift = 0; shift < 32; shift += 8) bytes.push_back(uint8_t(word >> shift));
    return bytes;
}

void ReadWords(std::span<const uint8_t> state, size_t stateLength, std::span<uint32_t> words) {
    if (state.size() != stateLength) throw FormatException("no state of a generator");
    for (size_t i = 0; i < words.size_bytes(); i++) words[i / 4] = words[i / 4] >> 8 | uint32_t(state[i]) << 24;
}

}  // namespace

uint32_t XorshiftRandom::NextUInt() {
    auto& [x, y, z, w] = _state;
    const uint32_t t = x ^ x << 11;
    x = y, y = z, z = w;
    return w ^= w >> 19 ^ t ^ t >> 8;
}

std::vector<uint8_t> XorshiftRandom::SaveState() const {
    return WriteWords(_state);
}

void XorshiftRandom::LoadState(std::span<const uint8_t> state) {
    ReadWords(state, StateLength, _state);
}

MersenneTwisterRandom::MersenneTwisterRandom(uint32_t seed) {
    for (uint32_t& word : _words) word = std::exchange(seed, seed * 69069);
}

uint32_t MersenneTwisterRandom::NextWord() {
    const size_t count = _words.size();
    if (_next == count) {
        for (size_t i = 0; i < count; i++) {
            const uint32_t y = (_words[i] & 0x80000000) | (_words[(i + 1) % count] & 0x7FFFFFFF);
            _words[i] = _words[(i + 397) % count] ^ y >> 1 ^ (y & 1 ? 0x9908B0DF : 0);
        }
        _next = 0;
    }
    return _words[_next++];
}

uint32_t MersenneTwisterRandom::NextUInt() {
    uint32_t y = NextWord();
    y ^= y >> 11;
    y ^= y << 7 & 0x9D2C5680;
    y ^= y << 15 & 0xEFC60000;
    return y ^ y >> 18;
}

// The index does not fit into its byte. Any 624 words in a row determine the sequence, so the next 624 are saved, with
// the index 0.
std::vector<uint8_t> MersenneTwisterRandom::SaveState() const {
    auto ahead = *this;
    decltype(_words) words;
    for (uint32_t& word : words) word = ahead.NextWord();
    auto bytes = WriteWords(words);
    bytes.push_back(0);
    return bytes;
}

void MersenneTwisterRandom::LoadState(std::span<const uint8_t> state) {
    ReadWords(state, StateLength, _words);
    _next = state.back();
}

SeededRandom::SeededRandom(int32_t seed) {
    const auto wrap = [](int64_t value) { return int32_t(uint32_t(value)); };
    const auto positive = [](int32_t value) { return value < 0 ? value + 2147483647 : value; };
    int32_t last = 161803398 - (seed == INT32_MIN ? 2147483647 : std::abs(seed)), next = 1;
    _words[55] = last;
    for (int i = 1; i < 55; i++) {
        int32_t& word = _words[size_t(21 * i % 55)];
        word = next;
        next = positive(last - next);
        last = word;
    }
    for (int round = 0; round < 4; round++)
        for (size_t i = 1; i < 56; i++) _words[i] = positive(wrap(int64_t(_words[i]) - _words[1 + (i + 30) % 55]));
}

int32_t SeededRandom::Next() {
    _first = _first % 55 + 1;
    _second = _second % 55 + 1;
    auto draw = int32_t(uint32_t(_words[size_t(_first)]) - uint32_t(_words[size_t(_second)]));
    if (draw == 2147483647) --draw;
    if (draw < 0) draw += 2147483647;
    return _words[size_t(_first)] = draw;
}

}  // namespace pelmora
