#include "base/random.h"

#include <cstdlib>

#include "base/format_exception.h"

namespace pelmora {

uint32_t XorshiftRandom::NextUInt() {
    auto& [x, y, z, w] = _state;
    const uint32_t t = x ^ x << 11;
    x = y, y = z, z = w;
    return w ^= w >> 19 ^ t ^ t >> 8;
}

std::vector<uint8_t> XorshiftRandom::SaveState() const {
    std::vector<uint8_t> bytes;
    for (const uint32_t word : _state)
        for (int shift = 0; shift < 32; shift += 8) bytes.push_back(uint8_t(word >> shift));
    return bytes;
}

void XorshiftRandom::LoadState(std::span<const uint8_t> state) {
    if (state.size() != StateLength) throw FormatException("no state of a generator");
    for (size_t i = 0; i < StateLength; i++) {
        uint32_t& word = _state[i / 4];
        word = word >> 8 | uint32_t(state[i]) << 24;
    }
}

MersenneTwisterRandom::MersenneTwisterRandom(uint32_t seed) {
    struct {
        uint32_t word;
        using result_type = uint32_t;
        void generate(uint32_t* begin, uint32_t* end) {
            for (; begin != end; ++begin, word *= 69069) *begin = word;
        }
    } words{seed};
    _engine.seed(words);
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
