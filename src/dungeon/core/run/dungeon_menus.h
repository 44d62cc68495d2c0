#pragma once
#include "dungeon/fwd.h"
#include "tasks/events.h"
#include "tasks/routine.h"

namespace pelmora {

enum class DungeonMenuType : int32_t;
enum class ItemActionType : int32_t;
enum class PlayerActType : int32_t;
enum class SkillType : int32_t;

// What the buttons beside the floor open. Each menu ends in a command or where it began; no turn passes in it.
class DungeonMenus {
public:
    explicit DungeonMenus(MainSystem& sys) : _sys(sys) {}
    void SubscribeMenus();  // to the buttons

    Routine OnClickItemButton(bool isCrystal);
    Routine SelectTargetAndUse(ItemRef item, FieldItemRef foot);  // for what works on another item

private:
    void Command(PlayerActType type, int32_t arg1 = 0, int32_t arg2 = 0);
    void ExecutePlayerItemAction(ItemActionType action, ItemRef item);
    Routine OnClickSearchButton();
    RoutineOf<bool> ShowFootCommandWindow();  // whether there was anything
    void ExecutePlayerFootItemAction(ItemActionType action, FieldItemRef foot);
    Routine ShowSwapItemDialog(FieldItemRef foot);
    RoutineOf<ItemRef> SelectedItem(SkillType skill);  // what it is to work on; may be none
    Routine ShowOtherMenuDialog();
    RoutineOf<bool> ShowMenuEntry(DungeonMenuType entry);
    RoutineOf<bool> ConfirmGiveUp();

    MainSystem& _sys;
    Scope _subscriptions;
};

}  // namespace pelmora
