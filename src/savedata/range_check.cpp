#include "savedata/range_check.h"

namespace pelmora {

namespace {

constexpr std::string_view kFactors[] = {"hp",          "max_hp", "power",          "max_power",         "satiety",
                                         "max_satiety", "value",  "corrected_rank", "offense_correction"};
// Seeds and packed bits, and the score, which stops at the largest number.
constexpr std::string_view kUnbounded[] = {"floor_generation_random_seed",
                                           "minimap",
                                           "status_data",
                                           "enemy_achievements",
                                           "act_history_data",
                                           "score",
                                           "read_dramas"};

}  // namespace

bool IsUnbounded(std::string_view key) {
    return std::ranges::count(kUnbounded, key) > 0;
}

void ThrowIfOutOfRange(int32_t number, std::string_view key) {
    const auto isWithin = [&](int32_t most) { return number >= -most && number <= most; };
    if (isWithin(kMostFactor) || IsUnbounded(key)) return;
    if (!isWithin(kMostCount) || std::ranges::count(kFactors, key))
        throw FormatException(std::string(key) + " is out of range");
}

}  // namespace pelmora
