// The acts of the expedition, the opening and the test floors, each on a built-in floor.
#pragma once
#include "dungeon/actors/acts/act_player.h"
#include "dungeon/view/field_sprites.h"
#include "dungeon/view/white_mask.h"
#include "masterdata/expedition.h"
#include "savedata/player_act_type.h"

namespace pelmora {

// Presents an expedition's result: a chest for each reward.
class ActPlayerExpedition final : public ActPlayerBase {
public:
    ActPlayerExpedition(pelmora::Player& player, std::vector<ExpeditionReward> rewards);
    Routine Run(MainSystem& sys) override;

private:
    Routine Move(CharacterBase& companion, Loc from, Loc to);
    const std::vector<ExpeditionReward> _rewards;
    std::vector<std::unique_ptr<TreasureBoxSprite>> _treasureBoxes;
};

// A test floor's witch calls a devil.
class DebugActPlayerSummon final : public ActPlayerBase {
public:
    DebugActPlayerSummon(pelmora::Player& player, Enemy& enemy) : ActPlayerBase(player), _enemy(enemy) {}
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return {PlayerActType::None, Dir::N}; }  // a turn has passed

private:
    Enemy& _enemy;
};

// Plays the opening drama on a dark floor.
class ActPlayerOpening final : public ActPlayerBase {
public:
    explicit ActPlayerOpening(pelmora::Player& player);
    Routine Run(MainSystem& sys) override;

private:
    BlackMask _mask;
};

}  // namespace pelmora
