#pragma once
#include "tasks/bindable.h"
#include "ui/list_view.h"

namespace pelmora {

// A menu of actions. Each says whether the menu has done its work; else it has put something else into the list.
class DebugListView final : public ListView {
public:
    void Clear(bool resetScrollPosition);
    void AddContent(std::string title, std::function<bool()> action);
    const Subject<bool>& ObserveItemClick() const { return _itemClick; }

protected:
    void AwakeInternal() override;

private:
    struct Entry;
    RangeObservableCollection<std::shared_ptr<Entry>> _entries;
    Subject<bool> _itemClick;
};

}  // namespace pelmora
