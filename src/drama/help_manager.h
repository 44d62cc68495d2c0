#pragma once
#include <functional>
#include <memory>
#include <optional>

#include "tasks/task_helper.h"

namespace pelmora {

class DialogGroup;
class DramaManager;
class MasterRepository;
class ReadDramaModel;
class ReadTipsModel;
struct TipsMaster;

// Help at fixed moments of the game: a drama, tips or both, each shown until it has been read, or every time where its
// row says so.
class HelpManager {
public:
    HelpManager(DramaManager* dramas, std::shared_ptr<DialogGroup> dialogGroup,
                std::function<const MasterRepository*()> getMaster, ReadDramaModel& readDramas,
                ReadTipsModel& readTips);
    virtual ~HelpManager() = default;

    // False in unattended play: then no help is shown and none is marked as read, so that replays and scripts run as if
    // there were none.
    bool IsOn = true;

    virtual bool ExistsHelp(int32_t helpId) const;  // whether there is something to show
    virtual Task<> PlayHelpAsync(int32_t helpId, std::optional<int32_t> characterMasterId = {});
    // Even if it has been read.
    Task<> ForcePlayHelpAsync(int32_t helpId, std::optional<int32_t> characterMasterId = {});
    // Shows the tips every time, until the player suppresses them. False: the player cancelled.
    Task<bool> PlaySuppressibleTipsAsync(int32_t helpId, bool isCancellable);
    Task<> ShowTipsAsync(const TipsMaster& tips);

protected:
    HelpManager() = default;

private:
    Task<> PlayHelp(int32_t helpId, std::optional<int32_t> characterMasterId, bool isForced);
    DramaManager* _dramaManager = nullptr;
    std::shared_ptr<DialogGroup> _dialogGroup;
    std::function<const MasterRepository*()> _getMaster;
    ReadDramaModel* _readDramaModel = nullptr;
    ReadTipsModel* _readTipsModel = nullptr;
};

}  // namespace pelmora
