#pragma once
#include "base/record.h"

namespace pelmora {

enum class SkillType : int32_t;  // skill_type.h

// The first value of a skill that leads out of a dungeon: what comes along.
enum class SkillEscapeDungeonType : int32_t { AllItems = 0, OnlyEquipments = 1, OnlyWeaponAndShield = 2 };

struct Skill {
    SkillType Id{};
    std::vector<int32_t> Values;
    FIELDS(Id, Values)
};

}  // namespace pelmora
