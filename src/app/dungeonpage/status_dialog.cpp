#include "app/dungeonpage/status_dialog.h"

#include "base/format.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/play_timer.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "navigation/dialog.h"
#include "texts/colors.h"
#include "texts/terms/common.h"
#include "texts/value_texts.h"

namespace pelmora {

DungeonCharacterStatusDialogModel::DungeonCharacterStatusDialogModel(const pelmora::Player& player,
                                                                     int32_t elapsedTurns, int32_t nextExp,
                                                                     const pelmora::PlayTimer& playTimer)
    : Player(player), ElapsedTurns(elapsedTurns), NextExp(nextExp), PlayTimer(playTimer) {}

FaceType DungeonCharacterStatusDialogModel::Face() const {
    if (Player.IsFullHp() && Player.Satiety() == Player.MaxSatiety()) return FaceType::Happiness;
    if (Player.IsAlertHp()) return Player.IsAlertSatiety() ? FaceType::Cry : FaceType::Pain;
    return Player.IsAlertSatiety() ? FaceType::Puzzle : FaceType::Normal;
}

class DungeonCharacterStatusDialog final : public Dialog<DungeonCharacterStatusDialogModel> {
    Part<PortraitView> _portrait{this, "portrait"};
    Part<engine::Text> _name{this, "name"}, _level{this, "level"};
    Part<engine::Text> _weapon{this, "weapon"}, _shield{this, "shield"}, _accessory{this, "accessory"},
        _arrow{this, "arrow"}, _headgear{this, "headgear"}, _power{this, "power"}, _offense{this, "offense"},
        _defense{this, "defense"}, _exp{this, "exp"}, _nextExp{this, "next-exp"}, _turns{this, "turns"},
        _time{this, "time"};

    void Bind(DungeonCharacterStatusDialogModel& model) override {
        const auto& player = model.Player;
        _portrait->Show("Drama/" + GetPortraitPath(player.Master().Actor));
        _portrait->SetFaceType(model.Face());
        Show(_name, player.Name());
        Show(_level, Format("Lv {0}", player.LevelValue()));

        const auto nameOf = [](const ItemRef& item) {
            return item ? item->DisplayNameWithColor() : TermDefinition::Common::None();
        };
        Show(_weapon, nameOf(player.EquippedWeapon));
        Show(_shield, nameOf(player.EquippedShield));
        Show(_accessory, nameOf(player.EquippedAccessory));
        Show(_arrow, nameOf(player.EquippedArrow));
        Show(_headgear, player.Headgear ? player.Headgear->Name : TermDefinition::Common::None());

        const auto power = TermExtensions::FormatFraction(player.Power, player.MaxPower);
        Show(_power, player.Power == player.MaxPower ? power : ToRichText(power, "#FF8000"));
        for (const auto& [text, number] : {std::pair(&_offense, player.Offense()),
                                           {&_defense, player.Defense()},
                                           {&_exp, player.Exp()},
                                           {&_nextExp, model.NextExp},
                                           {&_turns, model.ElapsedTurns}})
            Show(*text, ToSeparateString(number));
        AddIntervalUpdateForDataContext(
            [this, &model] { Put(*_time, TermExtensions::FormatDigital(model.PlayTimer.ElapsedTime())); },
            TimeSpan::FromSeconds(1));
    }
};
REGISTER_VIEW(DungeonCharacterStatusDialog, "Dialogs/DungeonCharacterStatusDialog");

}  // namespace pelmora
