// Four generators that do not convert into each other. Which one draws, how often and in which order is a contract with
// replays and stored seeds, so nothing here may ever change its sequence.
//     XorshiftRandom         the rules of a run; its state is saved with it
//     SeededRandom           the layout of maps
//     MersenneTwisterRandom  the rewards of errands
//     VisualRandom           looks only
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <utility>
#include <vector>

namespace pelmora {

class RandomBase {
public:
    virtual ~RandomBase() = default;
    virtual uint32_t NextUInt() = 0;
    double NextDouble() { return NextUInt() * 0x1p-32; }  // below 1
    // One draw each; the range must not be empty.
    uint32_t NextUInt(uint32_t maxExclusive) { return NextUInt() % maxExclusive; }
    uint32_t NextUInt(uint32_t min, uint32_t maxExclusive) { return min + NextUInt() % (maxExclusive - min); }
    int32_t Next(int32_t maxExclusive) { return Clip(NextUInt(uint32_t(maxExclusive))); }
    int32_t Next(int32_t min, int32_t maxExclusive) { return Clip(NextUInt(uint32_t(min), uint32_t(maxExclusive))); }

private:
    static int32_t Clip(uint32_t value) {  // never negative, whatever the range was
        if (value == 0x80000000) return 0;
        return int32_t(value) < 0 ? int32_t(value) + 2147483647 : int32_t(value);
    }
};

class XorshiftRandom final : public RandomBase {
public:
    // The two kinds of seed give different sequences, so the caller says which it has.
    static XorshiftRandom FromSeed(uint32_t seed) {
        return {123456789, 362436069 ^ seed << 25, 521288629 ^ seed << 17, 88675123 ^ seed << 9};
    }
    static XorshiftRandom FromLongSeed(uint64_t seed) {
        return {uint32_t(seed) ^ 123456789, uint32_t(seed >> 8) ^ 362436069, uint32_t(seed >> 16) ^ 521288629,
                uint32_t(seed >> 24) ^ 88675123};
    }
    using RandomBase::NextUInt;
    uint32_t NextUInt() override;

    static constexpr size_t StateLength = 16;
    std::vector<uint8_t> SaveState() const;
    void LoadState(std::span<const uint8_t> state);  // throws FormatException when it is no such state

private:
    XorshiftRandom(uint32_t x, uint32_t y, uint32_t z, uint32_t w) : _state{x, y, z, w} {}
    std::array<uint32_t, 4> _state;
};

class MersenneTwisterRandom final : public RandomBase {
public:
    explicit MersenneTwisterRandom(uint32_t seed);
    using RandomBase::NextUInt;
    uint32_t NextUInt() override;

    static constexpr size_t StateLength = 624 * 4 + 1;  // the words, then the index of the next one
    std::vector<uint8_t> SaveState() const;
    void LoadState(std::span<const uint8_t> state);  // throws FormatException when it is no such state

private:
    uint32_t NextWord();  // before tempering
    std::array<uint32_t, 624> _words;
    size_t _next = _words.size();
};

class SeededRandom {
public:
    explicit SeededRandom(int32_t seed);
    int32_t Next();
    double NextDouble() { return Next() * (1.0 / 2147483647); }
    int32_t Next(int32_t min, int32_t maxExclusive) {
        return int32_t(min + int64_t(NextDouble() * double(int64_t(maxExclusive) - min)));
    }
    int32_t Next(int32_t maxExclusive) { return Next(0, maxExclusive); }

private:
    std::array<int32_t, 56> _words{};
    int _first = 0, _second = 21;
};

class VisualRandom {
public:
    explicit VisualRandom(uint32_t seed) : _random(XorshiftRandom::FromSeed(seed)) {}
    float Value() { return float(_random.NextUInt() >> 8) * 0x1p-24f; }  // below 1
    float Range(float min, float max) { return min + (max - min) * Value(); }
    int32_t Range(int32_t min, int32_t maxExclusive) { return min + int32_t(Value() * float(maxExclusive - min)); }

private:
    XorshiftRandom _random;
};

// One draw an element, each over the whole list. Not the textbook's shuffle, but the one that runs were recorded with.
template <class List, class Random>
void Shuffle(List& list, Random& random) {
    const auto count = int32_t(std::size(list));
    for (int32_t i = 0; i < count; i++) {
        using std::swap;
        swap(list[size_t(i)], list[size_t(random.Next(count))]);
    }
}

// Picks by probability with one draw; what is missing to 1 goes to the last item.
template <class List, class Probability>
auto& Choose(List& items, RandomBase& random, Probability probability) {
    double left = random.NextDouble();
    auto chosen = std::begin(items), end = std::end(items);
    if (chosen == end) throw std::out_of_range("nothing to choose from");
    for (auto item = chosen; item != end; ++item) {
        chosen = item;
        left -= probability(*item);
        if (left < 0) break;
    }
    return *chosen;
}
// Every item alike. The list must not be empty.
template <class List>
auto& Choose(List& items, RandomBase& random) {
    return Choose(items, random, [share = 1.0 / double(std::size(items))](const auto&) { return share; });
}

}  // namespace pelmora
