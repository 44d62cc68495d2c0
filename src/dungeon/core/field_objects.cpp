#include "dungeon/core/field_objects.h"

#include "dungeon/core/main_system.h"

namespace pelmora {

FieldTrap::FieldTrap(const TrapMaster& master, pelmora::Loc loc, MainSystem& sys)
    : Master(master),
      Skill(master.Skill, {.Type = SkillOwnerType::Trap, .Trap = &master}),
      Loc(loc),
      Sprite(master.ImageName, loc.ToPosition(), sys) {}
void FieldTrap::SetVisible(bool) {}

}  // namespace pelmora
