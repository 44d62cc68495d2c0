#include "dungeon/skills/skill_base.h"

namespace pelmora {

const std::span<const SkillKind> kOtherCrystals;

}  // namespace pelmora
