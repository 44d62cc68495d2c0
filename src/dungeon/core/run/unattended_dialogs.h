#pragma once
#include "dungeon/core/run/dungeon_dialogs.h"

namespace pelmora {

// For a run without a page: every dialog is closed at once. Tests and tools override what they want to answer.
class UnattendedDialogs : public DungeonDialogs {
public:
    Task<DungeonItemSelectionDialogResult> DungeonItemSelection(Player&, DungeonItemSelectionDialogResult) override {
        return FromResult(DungeonItemSelectionDialogResult());
    }
    Task<> DungeonItemSelectionReplay(Player&, ItemRef, ItemRef) override { return CompletedTask(); }
    Task<ItemActionType> DungeonItemOperation(Player&, ItemRef, bool, std::function<FieldItemRef()>) override {
        return FromResult(ItemActionType::Close);
    }
    Task<ItemActionType> DungeonItemOperation(DungeonItemOperationMode, Player&, ItemRef) override {
        return FromResult(ItemActionType::Close);
    }
    Task<ItemRef> DungeonTargetItemSelection(DungeonItemOperationMode, std::vector<ItemRef>,
                                             std::function<bool(const DungeonItem&)>) override {
        return FromResult(ItemRef());
    }
    Task<TrapActionType> DungeonTrapOperation(FieldTrapRef) override { return FromResult(TrapActionType::Close); }
    Task<std::optional<DungeonMenuType>> DungeonMenu(bool, bool) override {
        return FromResult(std::optional<DungeonMenuType>());
    }
    Task<> DungeonCharacterStatus(Player&, int32_t, int32_t, const PlayTimer&) override { return CompletedTask(); }
    Task<> CreditTitle(CancellationToken) override { return CompletedTask(); }
    Task<> DungeonMessageHistory(std::vector<std::string>) override { return CompletedTask(); }
    Task<> DungeonSetting() override { return CompletedTask(); }
    Task<> GallerySelection(GalleryMasterType, const DungeonAchievementRecorder&) override { return CompletedTask(); }
    Task<> OneTimeGiftItem(const GiftMaster&) override { return CompletedTask(); }
    Task<> ExpeditionResult(std::vector<ExpeditionReward>) override { return CompletedTask(); }
};

}  // namespace pelmora
