#pragma once
#include "app/dungeonpage/dungeon_group_model.h"
#include "app/home/home_page_model.h"
#include "gamemodels/item_storage_type.h"
#include "ui/view.h"

namespace pelmora {

class DialogModelFactory;
enum class DramaCategory : int32_t;
struct DungeonMaster;

// The dialog flows behind the hub's buttons, and the requests with which they leave the page.
class HomeViewBase : public View<HomePageModel> {
public:
    // These two see only what is published after the call.
    Task<DungeonGroupModelParameter> AwaitClickDungeonButton(CancellationToken token) const;
    Task<ExpeditionResult> AwaitExpeditionFinished(CancellationToken token) const;
    // These two stay completed.
    Task<> AwaitStartUp() const { return _startUpTcs.Task(); }
    Task<> AwaitClickRanch() const { return _clickRanchTcs.Task(); }

    Routine ShowGalleryRewardIterator();

protected:
    virtual void OnCharacterSelected() = 0;  // the character or its headgear may be another now

    Routine ShowItemSelectionDialogIterator(ItemStorageType type);
    Routine ShowDungeonSelectionDialogIterator();
    Routine ShowExpeditionSelectionDialogIterator();
    Routine ShowShopDialogIterator();
    Routine ShowMemoriesDialogIterator();
    Routine ShowOptionMenuDialogIterator();
    Routine ShowAcquiredBreadDialogIterator();
    Routine ShowTrophyIterator();
    Routine ShowNewCharacterIterator(int32_t characterId);
    Routine GoToRanchIterator();
    // The selection opens on the given character, else on the current one.
    Routine CharacterSelectionIterator(std::optional<int32_t> dungeonId = {}, std::optional<int32_t> selectedId = {});

private:
    GameModel& Game() const { return ViewModel()->Game; }
    const DialogModelFactory& Dialogs() const;
    Task<> PlayDramaAsync(DramaCategory category, std::optional<int32_t> id);

    // True: a run was published.
    RoutineOf<bool> ConfirmDungeonIterator(const DungeonMaster& dungeon);
    RoutineOf<bool> ShowRankingSelectionDialogIterator(AnyModel list);

    Routine LackTicketIterator(const ExpeditionMaster& master);
    Routine ShowShopsIterator();

    Subject<const DungeonGroupModelParameter&> _dungeonButtonClicked;
    Subject<const ExpeditionResult&> _expeditionButtonClicked;
    TaskSource<> _startUpTcs, _clickRanchTcs;
};

}  // namespace pelmora
