#include "dungeon/core/replay_manager.h"

namespace pelmora {

std::optional<PlayerActType> ReplayManager::GetLastPlayerActType() const {
    if (_records.empty()) return {};
    return _records.back().Type;
}
std::optional<PlayerActRecord> ReplayManager::Next() {
    if (_next >= _records.size()) return {};
    return _records[_next++];
}
void ReplayManager::StartReplay(std::vector<PlayerActRecord> records) {
    std::erase_if(records, [](auto& r) { return r.Type == PlayerActType::Stay || r.Type == PlayerActType::Sleep; });
    _records = std::move(records);
    _next = 0;
    _isReplaying = true;
}

}  // namespace pelmora
