// Whatever is advanced once per tick until it says that it is over: waits, timelines, input handlers.
#pragma once
#include <memory>
#include <vector>

namespace pelmora {

struct IUpdatable {
    virtual ~IUpdatable() = default;
    virtual void Update() = 0;
    virtual bool IsDisposed() const = 0;
    virtual void Dispose() = 0;
};

class UpdatableCollection {
public:
    // Joins at the next pass.
    void Add(std::shared_ptr<IUpdatable> updatable) { _added.push_back({std::move(updatable)}); }
    size_t Count() const { return _list.size(); }

    // One pass in joining order. A member that throws stays, is reported once and stops nobody else.
    void Update();
    // Lets go of all members at the program's end, so that whoever awaits one is cancelled. The log is told how many
    // there were, and how many have joined meanwhile, which nobody advances any more.
    void Stop();

private:
    struct Entry {
        std::shared_ptr<IUpdatable> updatable;
        bool failing = false;
    };
    std::vector<Entry> _list, _added;
};

}  // namespace pelmora
