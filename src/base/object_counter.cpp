#include "base/object_counter.h"

#include <map>
#include <mutex>
#include <ostream>

namespace pelmora {

namespace {
std::mutex sync;
std::map<std::string, int> objects;  // process-wide, so that it can list leaks at exit
}  // namespace

void ObjectCounter::Add(int count) const {
    const std::lock_guard lock(sync);
    if ((objects[_type] += count) == 0) objects.erase(_type);
}

std::vector<std::pair<std::string, int>> ObjectCounter::GetObjects() {
    const std::lock_guard lock(sync);
    return {objects.begin(), objects.end()};
}

int ObjectCounter::Count() const {
    const std::lock_guard lock(sync);
    return objects.at(_type);
}

OnExitBehaviour::~OnExitBehaviour() {
    const auto leaked = ObjectCounter::GetObjects();
    if (!leaked.empty()) _log << "on exit\nleaky objects:\n";
    for (const auto& [type, count] : leaked) _log << type << ": " << count << "\n";
}

}  // namespace pelmora
