#include "tasks/updatable.h"

#include <algorithm>
#include <iostream>
#include <iterator>
#include <utility>

#include "tasks/scheduler.h"

namespace pelmora {

void UpdatableCollection::Update() {
    for (auto& entry : _added) _list.push_back(std::move(entry));
    _added.clear();
    for (auto& [updatable, failing] : _list) {
        try {
            updatable->Update();
            failing = false;
        } catch (...) {
            if (!std::exchange(failing, true)) Scheduler::Current().ReportUnhandledException(std::current_exception());
        }
    }
    // Taken out first: letting go of a wait may run anything, even another pass.
    const auto over =
        std::stable_partition(_list.begin(), _list.end(), [](const Entry& e) { return !e.updatable->IsDisposed(); });
    const std::vector<Entry> gone(std::make_move_iterator(over), std::make_move_iterator(_list.end()));
    _list.erase(over, _list.end());
}

void UpdatableCollection::Stop() {
    std::clog << "UpdatableCollection.Stop start: " << Count() << "\n";
    {
        const auto list = std::exchange(_list, {}), added = std::exchange(_added, {});
    }
    if (!_added.empty()) std::clog << _added.size() << " updatables does not finish\n";
}

}  // namespace pelmora
