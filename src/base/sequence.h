#pragma once
#include <algorithm>

namespace pelmora {

// The first element that passes the test, or null.
template <class List, class Test>
auto* FirstOrDefault(List& list, Test test) {
    const auto found = std::find_if(std::begin(list), std::end(list), test);
    return found == std::end(list) ? nullptr : &*found;
}

// What the map holds for the key, or an empty value.
template <class Map, class Key>
auto GetValueOrDefault(const Map& map, const Key& key) {
    const auto found = map.find(key);
    return found == map.end() ? typename Map::mapped_type{} : found->second;
}

}  // namespace pelmora
