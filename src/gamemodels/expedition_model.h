#pragma once
#include <optional>

#include "base/inventory.h"
#include "base/random.h"
#include "gamemodels/child_model_base.h"
#include "masterdata/expedition.h"
#include "savedata/progress.h"

namespace pelmora {

struct ShopMaster;

// Errands: what they cost, what they bring home, and what opens by playing, in the whole game.
class ExpeditionModel final : public ChildModelBase {
public:
    static constexpr int32_t MaxExpeditionCount = 5;  // at once

    using ChildModelBase::ChildModelBase;

    const ItemHolder<int32_t>& ExpeditionTickets() const;
    void AddExpeditionTicket(int32_t value);
    const ShopMaster* GetExpeditionTicketItem() const;  // where to buy one; null: nowhere

    // Told when an errand opens or was run.
    const Subject<const InventoryItemChangedArg<ActionRecordExpedition>&>& UnlockedChanged() const;
    bool IsUnlocked(int32_t expeditionId) const;
    void UnlockExpedition(int32_t expeditionId);
    void UpdateUnlockState();  // dungeons, errands and people whose condition has come true

    // How often it can be run now. Some cost tickets; those that cost nothing have a limit a day.
    int32_t GetExpeditionCount(const ExpeditionMaster& master) const;
    int32_t GetExpeditionCount(const ExpeditionMaster& master, DateTime now) const;
    int32_t GetExpeditionExecCount(int32_t expeditionMasterId, DateTime day) const;  // on that day, as it is here
    // Nothing when it can't be run so often.
    std::optional<ExpeditionResult> ExecExpedition(const ExpeditionMaster& master, int32_t expeditionCount);

private:
    std::vector<ExpeditionReward> ChooseReward(const ExpeditionMaster& master, int32_t count);
    bool IsUnlocked(const UnlockCondition& condition) const;
    std::optional<MersenneTwisterRandom> _random;  // from the first errand on
};

}  // namespace pelmora
