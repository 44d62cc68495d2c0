// What happens on a trap. It costs no act: the step that led there has taken the turn.
#pragma once
#include "dungeon/actors/acts/act_player.h"

namespace pelmora {

class ActPlayerFireTrap final : public ActPlayerBase {
public:
    ActPlayerFireTrap(pelmora::Player& player, FieldTrapRef trap, bool fromFootCommand);
    Routine Run(MainSystem& sys) override;
    void OnFinished(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override;

private:
    FieldTrapRef _trap;
    bool _fromFootCommand, _isRaised = false;
};

class ActPlayerMissFireTrap final : public ActPlayerBase {
public:
    ActPlayerMissFireTrap(pelmora::Player& player, FieldTrapRef trap);
    Routine Run(MainSystem& sys) override;

private:
    FieldTrapRef _trap;
};

}  // namespace pelmora
