#pragma once
#include <algorithm>

namespace pelmora {

// The first element that passes the test, or null.
template <class List, class Test>
auto* FirstOrDefault(List& list, Test test) {
    const auto found = std::find_if(std::begin(list), std::end(list), test);
    return found == std::end(list) ? nullptr : &*found;
}

// What the map holds for the key.
template <class Map, class Key>
auto GetValueOrDefault(const Map& map, const Key& key, typename Map::mapped_type otherwise = {}) {
    const auto found = map.find(key);
    return found == map.end() ? otherwise : found->second;
}

}  // namespace pelmora
