// Every group of pages that the game consists of. It begins with the first one.
#include "app/shell/page_groups.h"

#include "app/dungeonpage/dungeon_navigator.h"
#include "app/home/home_navigator.h"
#include "app/home/ranch/ranch_navigator.h"
#include "app/shell/main_scene.h"
#include "app/shell/startup_navigator.h"

namespace pelmora {

void AddPageGroups(MainScene& scene, PageGroupNavigator& navigator) {
    navigator.Add(PageGroupItem::Item<StartupNavigator>(
        "StartupTitle", [&scene] { return std::make_shared<StartupGroupModel>(scene.GameModel); }));
    navigator.Add(PageGroupItem::Item<HomeNavigator>(
        "Home", [&scene] { return std::make_shared<HomeGroupModel>(scene.GameModel); }));
    navigator.Add(PageGroupItem::Item<RanchNavigator>(
        "Ranch", [&scene] { return std::make_shared<RanchGroupModel>(scene.GameModel); }));
    auto dungeon = PageGroupItem::Item<DungeonNavigator>(
        "Dungeon", [&scene] { return std::make_shared<DungeonGroupModel>(scene.GameModel); });
    dungeon.SkipsHistory = true;  // going back to it would start its run a second time
    navigator.Add(std::move(dungeon));
}

}  // namespace pelmora
