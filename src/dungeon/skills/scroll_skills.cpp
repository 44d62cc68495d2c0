#include "dungeon/skills/skill_base.h"

namespace pelmora {

const std::span<const SkillKind> kScrollSkills;

}  // namespace pelmora
