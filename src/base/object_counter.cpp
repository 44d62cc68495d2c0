#include "base/object_counter.h"

#include <map>
#include <mutex>

namespace pelmora {

namespace {
std::mutex sync;
std::map<std::string, int> objects;  // of the whole process: it tells what outlived everything else
}  // namespace

void ObjectCounter::Add(int count) const {
    const std::lock_guard lock(sync);
    if ((objects[_type] += count) == 0) objects.erase(_type);
}

std::vector<std::pair<std::string, int>> ObjectCounter::GetObjects() {
    const std::lock_guard lock(sync);
    return {objects.begin(), objects.end()};
}

}  // namespace pelmora
