#include "dungeon/core/chance.h"

#include <algorithm>
#include <numeric>

namespace pelmora {

namespace Utils {

bool IsFire(int32_t percent, RandomBase& random) {
    return percent >= 1 && (percent > 99 || random.Next(1, 101) <= percent);
}
bool IsFirePermyriad(int32_t permyriad, RandomBase& random) {
    return permyriad >= 1 && (permyriad > 9999 || random.Next(1, 10001) <= permyriad);
}

namespace {

std::optional<int32_t> ChooseOf(std::span<const int32_t> weights, int32_t total, RandomBase& random) {
    int32_t left = random.Next(1, std::max(total, std::reduce(weights.begin(), weights.end())) + 1);
    for (std::size_t i = 0; i < weights.size(); i++)
        if ((left -= weights[i]) <= 0) return int32_t(i);
    return {};
}

}  // namespace

std::optional<int32_t> ChooseWithPercent(std::span<const int32_t> weights, RandomBase& random) {
    return ChooseOf(weights, 100, random);
}
std::optional<int32_t> ChooseWithPermyriad(std::span<const int32_t> weights, RandomBase& random) {
    return ChooseOf(weights, 10000, random);
}

std::optional<int32_t> ChooseWithCandidates(std::span<const int32_t> pairs, RandomBase& random) {
    std::vector<int32_t> weights;
    for (std::size_t i = 1; i < pairs.size(); i += 2) weights.push_back(pairs[i]);
    if (weights.empty()) return {};
    return pairs[std::size_t(ChooseWithProbability(weights, random)) * 2];
}

std::vector<int32_t> SampleWithProbability(int count, std::span<const int32_t> weights, RandomBase& random) {
    std::vector<int32_t> chosen;
    while (count-- > 0) chosen.push_back(ChooseWithProbability(weights, random));
    return chosen;
}

int32_t RandomRange(int32_t min, int32_t max, RandomBase& random) {
    return random.Next(min, std::max(min, max) + 1);
}
int32_t RandomRange(int32_t min, int32_t max, SeededRandom& random) {
    return random.Next(min, std::max(min, max) + 1);
}

}  // namespace Utils

}  // namespace pelmora
