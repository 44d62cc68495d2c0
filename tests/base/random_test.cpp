#include "base/random.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "base/format_exception.h"

namespace pelmora {
namespace {

struct Scripted : RandomBase {
    explicit Scripted(std::vector<uint32_t> all) : draws(std::move(all)) {}
    using RandomBase::NextUInt;
    uint32_t NextUInt() override { return draws[next++]; }
    std::vector<uint32_t> draws;
    size_t next = 0;
};

TEST(Random, SequencesNeverChange) {
    SeededRandom zero(0), answer(42), seven(7);
    for (const int32_t draw : {1559595546, 1755192844, 1649316166, 1198642031}) EXPECT_EQ(zero.Next(), draw);
    for (const int32_t draw : {1434747710, 302596119, 269548474}) EXPECT_EQ(answer.Next(), draw);
    for (const int32_t draw : {38, 87, 66, 5, 36, 67}) EXPECT_EQ(seven.Next(0, 100), draw);

    MersenneTwisterRandom twister(4357);
    for (const uint32_t draw : {3510405877u, 4290933890u, 2191955339u}) EXPECT_EQ(twister.NextUInt(), draw);

    // Worked out by hand from the definition of xorshift128 and of its two ways to take a seed.
    auto plain = XorshiftRandom::FromSeed(0);
    EXPECT_EQ(plain.NextUInt(), 3701687786u);
    EXPECT_EQ(plain.NextUInt(), 458299110u);
    EXPECT_NE(XorshiftRandom::FromSeed(5).NextUInt(), XorshiftRandom::FromLongSeed(5).NextUInt());
}

TEST(Random, StateContinuesWhereItWasSaved) {
    auto random = XorshiftRandom::FromLongSeed(1234567890123);
    for (int i = 0; i < 5; i++) random.NextUInt();
    auto resumed = XorshiftRandom::FromSeed(1);
    resumed.LoadState(random.SaveState());
    for (int i = 0; i < 5; i++) EXPECT_EQ(resumed.NextUInt(), random.NextUInt());
    EXPECT_THROW(resumed.LoadState(std::vector<uint8_t>(15)), FormatException);
}

TEST(Random, TheTwisterFollowsTheStandardOneAcrossBlocksAndSaves) {
    struct {
        using result_type = uint32_t;
        void generate(uint32_t* begin, uint32_t* end) {
            for (uint32_t word = 4357; begin != end; word *= 69069) *begin++ = word;
        }
    } seed;
    std::mt19937 standard(seed);
    MersenneTwisterRandom twister(4357);
    for (const int draws : {1, 255, 300, 624, 2000, 700}) {
        for (int i = 0; i < draws; i++) ASSERT_EQ(twister.NextUInt(), standard()) << draws;
        const auto state = twister.SaveState();
        ASSERT_EQ(state.size(), 2497u);
        twister = MersenneTwisterRandom(1);
        twister.LoadState(state);
    }
    EXPECT_THROW(twister.LoadState(std::vector<uint8_t>(2496)), FormatException);
}

TEST(Random, BoundedDrawsAreNeverNegative) {
    const std::tuple<uint32_t, int32_t, int32_t, int32_t> cases[] = {
        {0, -5, 5, 2147483642}, {4, -5, 5, 2147483646}, {5, -5, 5, 0}, {9, -5, 5, 4}, {23, 10, 20, 13}};
    for (const auto& [draw, min, max, result] : cases) EXPECT_EQ(Scripted({draw}).Next(min, max), result);
}

TEST(Random, ShuffleAndChoicesFollowTheirDraws) {
    std::string letters = "ABC";
    Scripted draws({2, 0, 2});
    Shuffle(letters, draws);
    EXPECT_EQ(letters, "BCA");

    const std::vector<double> shares{0.2, 0.3, 0.5};
    const auto share = [](double d) { return d; };
    EXPECT_EQ(Choose(shares, *std::make_unique<Scripted>(std::vector<uint32_t>{1u << 30}), share), 0.3);
    const std::vector<double> little{0.1, 0.15};
    EXPECT_EQ(Choose(little, *std::make_unique<Scripted>(std::vector<uint32_t>{0xf0000000}), share), 0.15);
    std::vector<int> eighteen(18);
    for (int i = 0; i < 18; i++) eighteen[size_t(i)] = i;
    EXPECT_EQ(Choose(eighteen, *std::make_unique<Scripted>(std::vector<uint32_t>{0x80000000})), 8);  // not n * draw
}

}  // namespace
}  // namespace pelmora
