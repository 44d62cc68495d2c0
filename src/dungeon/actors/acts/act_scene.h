// The acts of the expedition and the opening, each on a built-in floor.
#pragma once
#include "dungeon/actors/acts/act_player.h"
#include "dungeon/view/field_sprites.h"
#include "dungeon/view/white_mask.h"
#include "masterdata/expedition.h"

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

// Plays the opening drama on a dark floor.
class ActPlayerOpening final : public ActPlayerBase {
public:
    explicit ActPlayerOpening(pelmora::Player& player);
    Routine Run(MainSystem& sys) override;

private:
    BlackMask _mask;
};

}  // namespace pelmora
