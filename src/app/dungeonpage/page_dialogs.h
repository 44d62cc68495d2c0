#pragma once
#include "dungeon/core/run/dungeon_dialogs.h"

namespace pelmora {

class DialogModelFactory;

// The questions of a run, asked on the page that is shown.
class PageDialogs final : public DungeonDialogs {
public:
    explicit PageDialogs(const DialogModelFactory& models) : _models(models) {}

    Task<DungeonItemSelectionDialogResult> DungeonItemSelection(Player& player,
                                                                DungeonItemSelectionDialogResult last) override;
    Task<> DungeonItemSelectionReplay(Player& player, ItemRef used, ItemRef foot) override;
    Task<ItemActionType> DungeonItemOperation(Player& player, ItemRef item, bool isPutting,
                                              std::function<FieldItemRef()> footItem) override;
    Task<ItemActionType> DungeonItemOperation(DungeonItemOperationMode mode, Player& player, ItemRef item) override;
    Task<ItemRef> DungeonTargetItemSelection(DungeonItemOperationMode mode, std::vector<ItemRef> items,
                                             std::function<bool(const DungeonItem&)> isEquipped) override;
    Task<TrapActionType> DungeonTrapOperation(FieldTrapRef trap) override;
    Task<std::optional<DungeonMenuType>> DungeonMenu(bool isTutorial, bool isPuzzleFloor) override;
    Task<> DungeonCharacterStatus(Player& player, int32_t elapsedTurns, int32_t nextExp,
                                  const PlayTimer& playTimer) override;
    Task<> CreditTitle(CancellationToken token) override;
    Task<> DungeonMessageHistory(std::vector<std::string> messages) override;
    Task<> DungeonSetting() override;
    Task<> GallerySelection(GalleryMasterType type, const DungeonAchievementRecorder& recorder) override;
    Task<> OneTimeGiftItem(const GiftMaster& gift) override;
    Task<> ExpeditionResult(std::vector<ExpeditionReward> rewards) override;

private:
    const DialogModelFactory& _models;
};

}  // namespace pelmora
