// Chances of the rules. How many draws each of these takes is a contract with replays and saved runs.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/random.h"
#include "masterdata/lottery.h"

namespace pelmora::Utils {

bool IsFire(int32_t percent, RandomBase& random);             // draws for 1 to 99 only
bool IsFirePermyriad(int32_t permyriad, RandomBase& random);  // draws for 1 to 9999 only

using pelmora::ChooseWithProbability;
// Of the rows of a lottery; null when there are none.
template <class Row>
const Row* ChooseRow(const std::vector<const Row*>& rows, RandomBase& random) {
    if (rows.empty()) return nullptr;
    std::vector<int32_t> weights;
    for (const Row* row : rows) weights.push_back(row->Probability);
    return rows[std::size_t(ChooseWithProbability(weights, random))];
}
// What is missing to 100 (10000) stands for nothing.
std::optional<int32_t> ChooseWithPercent(std::span<const int32_t> weights, RandomBase& random);
std::optional<int32_t> ChooseWithPermyriad(std::span<const int32_t> weights, RandomBase& random);
// Among pairs of a value and its weight; a value without a weight does not count.
std::optional<int32_t> ChooseWithCandidates(std::span<const int32_t> pairs, RandomBase& random);
std::vector<int32_t> SampleWithProbability(int count, std::span<const int32_t> weights, RandomBase& random);

// Both ends included. Always one draw, even when there is nothing to choose.
int32_t RandomRange(int32_t min, int32_t max, RandomBase& random);
int32_t RandomRange(int32_t min, int32_t max, SeededRandom& random);

// n different elements, one draw each.
template <class T>
std::vector<T> ChooseN(std::vector<T> all, int n, RandomBase& random) {
    std::vector<T> chosen;
    for (int i = 0; i < n; i++) {
        T& found = all[std::size_t(random.Next(i, int32_t(all.size())))];
        chosen.push_back(found);
        found = all[std::size_t(i)];
    }
    return chosen;
}

}  // namespace pelmora::Utils
