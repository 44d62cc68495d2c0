#pragma once
#include <memory>

namespace pelmora {

// What an item is known by in keyed collections: its Id, unless its type declares an IdentityOf of its own. Keys of
// different kinds are different types, so a row's number and an enumeration's never meet.
template <class T>
    requires requires(const T& item) { item.Id; }
const auto& IdentityOf(const T& item) {
    return item.Id;
}
template <class T>
decltype(auto) IdentityOf(const std::shared_ptr<T>& item) {
    return IdentityOf(*item);
}

}  // namespace pelmora
