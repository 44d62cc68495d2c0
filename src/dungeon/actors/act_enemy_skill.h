#pragma once
#include "dungeon/actors/act.h"

namespace pelmora {

// An enemy uses its skill on somebody.
class ActEnemySkillAttack final : public Act {
public:
    // With a cell the target must still be on it.
    ActEnemySkillAttack(Enemy& enemy, CharacterBase& target, std::optional<Loc> targetLoc);
    bool IsInvalid() const override;
    Routine Run(MainSystem& sys) override;

private:
    CharacterBase& _target;
    std::optional<Loc> _targetLoc;
};

}  // namespace pelmora
