#include "app/dungeonpage/run_result_dialog.h"

#include "base/format.h"
#include "navigation/dialog.h"
#include "texts/item_texts.h"
#include "texts/term_definition.h"

namespace pelmora {

class RunResultDialog final : public Dialog<RunResultDialogModel, bool> {
    Part<engine::Text> _outline{this, "outline"}, _level{this, "level"}, _hp{this, "hp"}, _power{this, "power"},
        _gold{this, "gold"}, _weapon{this, "weapon"}, _shield{this, "shield"};
    Part<CommonButton> _replay{this, "replay"};

    void Bind(RunResultDialogModel& model) override {
        const auto name = [](const auto& item) { return item ? GetDisplayNameWithColor(*item) : std::string("–"); };
        const auto& result = model.Result;
        Show(_outline, result.ResultContent);
        Show(_level, result.Level);
        Show(_hp, result.MaxHp);
        Show(_power, Format(TermDefinition::AdventureResultDetailDialog::PowerFormat(), result.Power, result.MaxPower));
        Show(_gold, Format("{0:N0}G", result.Gold));
        Show(_weapon, name(result.Weapon));
        Show(_shield, name(result.Shield));
        ShowIf(_replay, model.HasReplay);
        CloseOn(_replay, true);
    }
};
REGISTER_VIEW(RunResultDialog, "Dialogs/RunResultDialog");

}  // namespace pelmora
