#pragma once
#include "base/record.h"

namespace pelmora {

// Hands a repository to a record and to every record inside it, as far as they have a SetRepository for it.
template <class T, class Repository>
void SetRepository(T& item, Repository& repository);
template <class T, class Repository>
void SetRepository(std::optional<T>& item, Repository& repository) {
    if (item) SetRepository(*item, repository);
}
template <class Base, class Repository>
void SetRepository(std::shared_ptr<Base>& item, Repository& repository) {
    if (item) VisitMember(*item, [&](auto& member) { SetRepository(member, repository); });
}
template <class T, class Repository>
    requires(!std::is_arithmetic_v<T>)
void SetRepository(std::vector<T>& items, Repository& repository) {
    for (T& item : items) SetRepository(item, repository);
}

template <class T, class Repository>
void SetRepository(T& item, Repository& repository) {
    if constexpr (requires { item.SetRepository(repository); }) item.SetRepository(repository);
    if constexpr (Record<T>) ForEachField(item, [&](size_t, auto& field) { SetRepository(field, repository); });
}

}  // namespace pelmora
