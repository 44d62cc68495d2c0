#pragma once
#include "gamemodels/option_model.h"
#include "navigation/text_row.h"

namespace pelmora {

enum class DungeonSettingType : int32_t {
    Sound = 0,
    LeftHand = 1,
    Dash = 2,
    DefaultDashType = 3,
    GamePad = 4,
    Swap = 5
};

struct DungeonSettingContentModel : TextRowModel {
    explicit DungeonSettingContentModel(DungeonSettingType type) : SettingType(type) {}
    const DungeonSettingType SettingType;
};

// What can be set during a run; each row tells how it is set. The run follows the options, so all of it counts at once.
class DungeonSettingDialogModel : public BindableBase {
public:
    explicit DungeonSettingDialogModel(OptionModel& options);
    OptionModel& Options;
    RangeObservableCollection<std::shared_ptr<DungeonSettingContentModel>> ContentModels;
    void Toggle(DungeonSettingType type, bool isPadConnected);

private:
    void Invalidate();
};

}  // namespace pelmora
