#pragma once
#include "dungeon/actors/acts/act_player.h"

namespace pelmora {

// A mimic drops its disguise as an item.
class ActPlayerEncounterMimic final : public ActPlayerBase {
public:
    ActPlayerEncounterMimic(pelmora::Player& player, FieldItemRef mimic)
        : ActPlayerBase(player), _mimic(std::move(mimic)), _dir(player.Dir) {}
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override;

private:
    std::optional<Loc> FindMimicPlaceLoc(MainSystem& sys) const;
    FieldItemRef _mimic;
    Dir _dir;
};

}  // namespace pelmora
