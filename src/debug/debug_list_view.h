#pragma once
#include "tasks/bindable.h"
#include "ui/list_view.h"

namespace pelmora {

inline constexpr bool kCloses = true;
struct DebugMenuEntry {
    std::string Label;
    std::function<void()> Action;
    bool Closes = false;
};

// A menu of actions. An action returns whether the menu should close; ObserveItemClick passes that on.
class DebugListView final : public ListView {
public:
    void Clear(bool resetScrollPosition);
    void AddContent(std::string title, std::function<bool()> action);
    void Add(DebugMenuEntry entry) {
        AddContent(entry.Label, [entry] { return entry.Action(), entry.Closes; });
    }
    const Subject<bool>& ObserveItemClick() const { return _itemClick; }

protected:
    void AwakeInternal() override;
    void Step() override;

private:
    struct Entry;
    std::vector<std::shared_ptr<Entry>> _entries;
    bool _isChanged = false;
    Subject<bool> _itemClick;
};

}  // namespace pelmora
