#pragma once
#include "drama/portrait.h"
#include "dungeon/fwd.h"
#include "tasks/bindable.h"

namespace pelmora {

class PlayTimer;

// Who the player is just now. Only the time goes on while it is shown.
struct DungeonCharacterStatusDialogModel : BindableBase {
    DungeonCharacterStatusDialogModel(const Player& player, int32_t elapsedTurns, int32_t nextExp,
                                      const PlayTimer& playTimer);
    const pelmora::Player& Player;
    const int32_t ElapsedTurns, NextExp;
    const pelmora::PlayTimer& PlayTimer;

    FaceType Face() const;  // as it feels
};

}  // namespace pelmora
