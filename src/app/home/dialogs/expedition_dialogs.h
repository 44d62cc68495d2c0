#pragma once
#include "app/home/dialogs/reward_list_dialog.h"

namespace pelmora {

class ExpeditionModel;
class ItemModel;
class MasterRepository;
struct ExpeditionMaster;

struct ExpeditionSelectionContentModel : BindableBase {
    explicit ExpeditionSelectionContentModel(const ExpeditionMaster& master) : Master(master) {}
    const ExpeditionMaster& Master;
    Property<bool> IsLocked;
};

// All expeditions, the locked ones too. Answers an ExpeditionSelectionResult.
class ExpeditionSelectionDialogModel : public BindableBase {
public:
    ExpeditionSelectionDialogModel(const pelmora::ExpeditionModel& expeditions, const MasterRepository& masters);
    const pelmora::ExpeditionModel& ExpeditionModel;
    std::vector<std::shared_ptr<ExpeditionSelectionContentModel>> ContentModels;
    Property<int32_t> ExpeditionTicket;

private:
    void Invalidate();
    Scope _changes;
};

// One expedition and its cost. Answers how often to run it, 0 for not at all; whether it can be paid is the caller's
// matter.
class ExpeditionDetailDialogModel : public BindableBase {
public:
    ExpeditionDetailDialogModel(const MasterRepository& masters, const ItemModel& items,
                                const ExpeditionModel& expeditions, int32_t expeditionId);
    const ExpeditionMaster& Master;
    const int32_t ExpeditionTickets;
    const int32_t ExpeditionCount;  // how often it can be run at once
    RewardListDialogModel::Rows GetExpeditionRewards() const;

private:
    const ItemModel& _items;
};

}  // namespace pelmora
