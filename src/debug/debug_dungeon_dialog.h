#pragma once
#include "debug/debug_list_view.h"
#include "debug/dungeon_debug_hooks.h"
#include "debug/range_editor.h"
#include "dungeon/core/master_getter.h"
#include "navigation/dialog.h"

namespace pelmora {

enum class AbilityType : int32_t;

struct DebugDungeonDialogModel : BindableBase {
    DebugDungeonDialogModel(MainSystem& sys, DebugConfig& config, CancellationToken runToken)
        : Hooks{sys}, Config(config), RunToken(std::move(runToken)) {}
    const DungeonDebugHooks Hooks;
    DebugConfig& Config;               // the overlay's, which gives it to every run
    const CancellationToken RunToken;  // cancelled when the run ends: whatever refers to it has to close
};

// The developers' menu over a run. debug_dungeon_dialog.cpp has its tabs, debug_dungeon_lists.cpp the lists of items,
// traps and enemies that the first tab leads to.
class DebugDungeonDialog final : public Dialog<DebugDungeonDialogModel> {
    void Bind(DebugDungeonDialogModel& model) override;
    void ShowMenu(std::vector<DebugMenuEntry> entries);
    void ShowMenuGeneral();
    void ShowMenuStatus();
    void ShowMenuSetting();
    void ShowMenuInterruption();
    void ShowMenuStage();
    Task<> ShowRangeEditor(std::string title, std::string description, std::vector<RangedValue> values) const;
    void ShowChangeFloor() const;

    enum class DebugItemType { BonusAbility, ToUnidentified, ToCursed };
    void BeginList(bool resetScrollPosition, std::function<void()> back = {});  // without back, the button closes
    void SetBaggageItemList(DebugItemType type, bool resetScrollPosition);
    void SetBonusAbilityList(ItemRef item, bool resetScrollPosition);
    void SetPlaceItemList(bool toBaggage, bool resetScrollPosition);
    void SetCategoryItemList(ItemCategoryType category, bool toBaggage, bool resetScrollPosition);
    void PlaceItem(ItemRef item, const std::string& name) const;
    void SetTrapList();
    void SetPlaceEnemyList();
    void SetEnemyList(bool resetScrollPosition);

    const DungeonDebugHooks& Hooks() const { return ViewModel()->Hooks; }
    MainSystem& Sys() const { return Hooks().Sys; }
    const MasterRepository& Masters() const { return Sys().MasterGetter().Masters; }

    Part<> _tabGroup{this, "tabs"};
    Part<CommonButton> _generalButton{this, "general"}, _statusButton{this, "status"}, _settingButton{this, "setting"},
        _otherButton{this, "other"}, _stageButton{this, "stage"}, _closeButton{this, "back"};
    Part<DebugListView> _list{this, "list"};
    std::function<void()> _back;
};

}  // namespace pelmora
