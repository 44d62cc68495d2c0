#pragma once
#include <optional>

#include "base/random.h"
#include "gamemodels/child_model_base.h"
#include "masterdata/expedition.h"
#include "savedata/inventory.h"
#include "savedata/progress.h"

namespace pelmora {

struct ShopMaster;

// Expeditions: their costs and rewards, and the unlock conditions of the whole game.
class ExpeditionModel final : public ChildModelBase {
public:
    static constexpr int32_t MaxExpeditionCount = 5;  // at once

    using ChildModelBase::ChildModelBase;

    const ItemHolder<int32_t>& ExpeditionTickets() const;
    void AddExpeditionTicket(int32_t value);
    const ShopMaster* GetExpeditionTicketItem() const;  // the shop row of the ticket; null without one

    // Notifies when an expedition is unlocked or was run.
    const Subject<const InventoryItemChangedArg<ActionRecordExpedition>&>& UnlockedChanged() const;
    bool IsUnlocked(int32_t expeditionId) const;
    void UnlockExpedition(int32_t expeditionId);
    void UpdateUnlockState();  // unlocks the dungeons, expeditions and characters whose condition is met

    // How often it can be run now. Some cost tickets; those that cost nothing have a limit a day.
    int32_t GetExpeditionCount(const ExpeditionMaster& master) const;
    int32_t GetExpeditionCount(const ExpeditionMaster& master, DateTime now) const;
    int32_t GetExpeditionExecCount(int32_t expeditionMasterId, DateTime day) const;  // on that local day
    // Nothing when it can't be run so often.
    std::optional<ExpeditionResult> ExecExpedition(const ExpeditionMaster& master, int32_t expeditionCount);

private:
    DateTime Now() const;  // the device is believed until a time server has answered
    std::vector<ExpeditionReward> ChooseReward(const ExpeditionMaster& master, int32_t count);
    bool IsUnlocked(const UnlockCondition& condition) const;
    std::optional<MersenneTwisterRandom> _random;  // made at the first expedition
};

}  // namespace pelmora
