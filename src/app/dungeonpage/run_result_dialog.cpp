#include "app/dungeonpage/run_result_dialog.h"

#include "base/format.h"
#include "dungeon/actors/player.h"
#include "dungeon/skills/dungeon_item.h"
#include "navigation/dialog.h"
#include "texts/term_definition.h"

namespace pelmora {

RunResultDialogModel::RunResultDialogModel(const DungeonResultData& result, const Player& player)
    : Outline(result.ResultOutlineMessage), Level(player.Level), MaxHp(player.MaxHp()), Gold(player.Gold) {
    const auto name = [](const ItemRef& item) { return item ? item->DisplayNameWithColor() : std::string("–"); };
    Power = Format(TermDefinition::AdventureResultDetailDialog::PowerFormat(), player.Power, player.MaxPower);
    Weapon = name(player.EquippedWeapon);
    Shield = name(player.EquippedShield);
}

class RunResultDialog final : public Dialog<RunResultDialogModel> {
    Part<engine::Text> _outline{this, "outline"}, _level{this, "level"}, _hp{this, "hp"}, _power{this, "power"},
        _gold{this, "gold"}, _weapon{this, "weapon"}, _shield{this, "shield"};

    void Bind(RunResultDialogModel& model) override {
        Show(_outline, model.Outline);
        ShowIf(_outline, !model.Outline.empty());
        Show(_level, model.Level);
        Show(_hp, model.MaxHp);
        Show(_power, model.Power);
        Show(_gold, Format("{0:N0}G", model.Gold));
        Show(_weapon, model.Weapon);
        Show(_shield, model.Shield);
    }
};
REGISTER_VIEW(RunResultDialog, "Dialogs/RunResultDialog");

}  // namespace pelmora
