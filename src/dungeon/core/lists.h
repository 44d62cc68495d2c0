// What lists lack and the rules need. The ties are rules: MinBy and MaxBy take the last of equals.
#pragma once
#include <algorithm>
#include <functional>
#include <ranges>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/random.h"

namespace pelmora {

template <class List, class Key>
auto& MinBy(List& list, Key key) {
    auto best = std::begin(list);
    for (auto it = std::next(best); it != std::end(list); ++it)
        if (!(std::invoke(key, *best) < std::invoke(key, *it))) best = it;
    return *best;
}
template <class List, class Key>
auto& MaxBy(List& list, Key key) {
    auto best = std::begin(list);
    for (auto it = std::next(best); it != std::end(list); ++it)
        if (!(std::invoke(key, *it) < std::invoke(key, *best))) best = it;
    return *best;
}

// One draw, every element alike. Not base's Choose, which draws a share and not an index.
template <class List>
auto& ChooseOne(List& list, RandomBase& random) {
    return *std::next(std::begin(list), random.Next(int32_t(std::size(list))));
}

template <class T>
T Pop(std::vector<T>& list) {
    T last = std::move(list.back());
    list.pop_back();
    return last;
}

// Those that pass and those that do not, each in their order.
template <class T, class Test>
std::pair<std::vector<T>, std::vector<T>> Partition(const std::vector<T>& list, Test test) {
    std::pair<std::vector<T>, std::vector<T>> parts;
    for (const T& item : list) (test(item) ? parts.first : parts.second).push_back(item);
    return parts;
}

// The first element of each key.
template <class T, class Key>
std::vector<T> DistinctBy(const std::vector<T>& list, Key key) {
    std::vector<T> once;
    for (const T& item : list)
        if (std::ranges::find(once, std::invoke(key, item), key) == once.end()) once.push_back(item);
    return once;
}
template <class T>
std::vector<T> Distinct(const std::vector<T>& list) {
    return DistinctBy(list, std::identity());
}

template <class T>
std::vector<T> CollectNotNull(std::vector<T> list) {
    std::erase(list, nullptr);
    return list;
}

// What n calls return; each call is made when its element is read.
template <class Function>
auto RepeatFunc(int n, Function function) {
    return std::views::iota(0, n) | std::views::transform([function](int) { return function(); });
}

template <class T>
T SafeGet(const std::vector<T>& list, int32_t index, T otherwise) {
    return index >= 0 && std::size_t(index) < list.size() ? list[std::size_t(index)] : otherwise;
}

std::vector<std::string> SplitLines(std::string_view text);  // at "\r\n" and "\n"; empty lines stay

}  // namespace pelmora
