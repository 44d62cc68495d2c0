#include "drama/help_manager.h"

#include "drama/drama_manager.h"
#include "drama/tips_dialog.h"
#include "gamemodels/read_models.h"
#include "masterdata/help.h"
#include "masterdata/master_repository.h"
#include "navigation/dialog_group.h"

namespace pelmora {

namespace {
constexpr int32_t kAnyDungeon = 0;  // for tips that belong to no dungeon
}

HelpManager::HelpManager(DramaManager* dramas, DialogGroupRef dialogGroup,
                         std::function<const MasterRepository*()> getMaster, ReadDramaModel& readDramas,
                         ReadTipsModel& readTips)
    : _dramaManager(dramas),
      _dialogGroup(std::move(dialogGroup)),
      _getMaster(std::move(getMaster)),
      _readDramaModel(&readDramas),
      _readTipsModel(&readTips) {}

bool HelpManager::ExistsHelp(int32_t helpId) const {
    const auto* help = IsOn ? _getMaster()->GetHelp(helpId) : nullptr;
    if (!help) return false;
    if (help->DramaMasterId &&
        (help->IsRepeat || _readDramaModel->IsUnread(DramaCategory::Help, *help->DramaMasterId, {})))
        return true;
    const auto* tips = help->TipsMaster();
    return tips && (help->IsRepeat || _readTipsModel->IsUnread(kAnyDungeon, tips->Id));
}

Task<> HelpManager::PlayHelpAsync(int32_t helpId, std::optional<int32_t> characterMasterId) {
    return PlayHelp(helpId, characterMasterId, false);
}
Task<> HelpManager::ForcePlayHelpAsync(int32_t helpId, std::optional<int32_t> characterMasterId) {
    return PlayHelp(helpId, characterMasterId, true);
}

Task<> HelpManager::PlayHelp(int32_t helpId, std::optional<int32_t> characterMasterId, bool isForced) {
    const auto* help = IsOn ? _getMaster()->GetHelp(helpId) : nullptr;
    if (!help) co_return;
    const bool isAlways = isForced || help->IsRepeat;
    if (const auto drama = help->DramaMasterId;
        drama && _dramaManager &&
        (isAlways || _readDramaModel->IsUnread(DramaCategory::Help, *drama, characterMasterId))) {
        co_await _dramaManager->Play(DramaCategory::Help, *drama, characterMasterId, {});
        if (!IsOn) co_return;  // the game was closed under it: nobody has read it
        _readDramaModel->SetDramaAsRead(DramaCategory::Help, *drama, characterMasterId.value_or(0));
    }
    const auto* tips = help->TipsMaster();
    if (!tips || !(isAlways || _readTipsModel->IsUnread(kAnyDungeon, tips->Id))) co_return;
    co_await ShowTipsAsync(*tips);
    if (IsOn && _readTipsModel->IsUnread(kAnyDungeon, tips->Id)) _readTipsModel->SetTipsAsRead(kAnyDungeon, tips->Id);
}

Task<bool> HelpManager::PlaySuppressibleTipsAsync(int32_t helpId, bool isCancellable) {
    const auto* help = IsOn ? _getMaster()->GetHelp(helpId) : nullptr;
    const auto* tips = help ? help->TipsMaster() : nullptr;
    if (!tips || !_readTipsModel->IsUnread(kAnyDungeon, tips->Id)) co_return true;
    const auto hadEnough = co_await ShowAsync<std::optional<bool>>(
        _dialogGroup, std::make_shared<DungeonTipsDialogModel>(*tips, true, isCancellable));
    if (hadEnough.value_or(false)) _readTipsModel->SetTipsAsRead(kAnyDungeon, tips->Id);
    co_return hadEnough.has_value();
}

Task<> HelpManager::ShowTipsAsync(const TipsMaster& tips) {
    return IsOn ? ShowAsync(_dialogGroup, std::make_shared<DungeonTipsDialogModel>(tips)) : CompletedTask();
}

}  // namespace pelmora
