#include "savedata/sync_repository.h"

namespace pelmora {

static_assert(SyncRepository::kFieldNames == SyncResult::kFieldNames);

namespace {

template <class T>
ActionDisposable Load(ItemHolder<T>& live, const T& stored) {
    return live.Reset({stored}, true);
}
template <class T>
ActionDisposable Load(DictionaryInventory<T>& live, const std::vector<T>& stored) {
    return live.Reset(stored, true);
}
template <class T>
void Store(const ItemHolder<T>& live, T& stored) {
    stored = live.Item();
}
template <class T>
void Store(const DictionaryInventory<T>& live, std::vector<T>& stored) {
    stored = live.Items();
}

}  // namespace

void SyncRepository::Reset(const SyncResult& sync) {
    std::vector<ActionDisposable> told;
    VisitFields([&](auto&... live) {
        sync.VisitFields([&](const auto&... stored) { (told.push_back(Load(live, stored)), ...); });
    });
    for (const auto& tell : told)
        if (tell) tell();
}

SyncResult SyncRepository::ToSyncResult() const {
    SyncResult sync;
    VisitFields([&](const auto&... live) { sync.VisitFields([&](auto&... stored) { (Store(live, stored), ...); }); });
    return sync;
}

void SyncRepository::ChangeImmediate(const std::vector<SyncDifferenceItem>& items) {
    for (const auto& item : items)
        if (const auto tell = Change(item)) tell();
}

}  // namespace pelmora
