// Every group of pages that the game consists of. It begins with the first one.
#include "app/shell/page_groups.h"

#include "app/shell/startup_navigator.h"

namespace pelmora {

void AddPageGroups(MainScene&, PageGroupNavigator& navigator) {
    navigator.Add(
        PageGroupItem::Item<StartupNavigator>("StartupTitle", [] { return std::make_shared<StartupGroupModel>(); }));
}

}  // namespace pelmora
