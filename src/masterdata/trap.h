#pragma once
#include "base/record.h"
#include "masterdata/skill.h"

namespace pelmora {

struct TrapMaster {
    int32_t Id = 0;
    std::string Name;
    std::string Description;
    std::optional<pelmora::Skill> Skill;
    int32_t FireProbability = 0;     // percent
    int32_t FailureProbability = 0;  // percent
    std::string ImageName;
    std::string Memo;
    FIELDS(Id, Name, Description, Skill, FireProbability, FailureProbability, ImageName, Memo)
    SkillType SkillId() const { return Skill ? Skill->Id : SkillType{}; }
};

}  // namespace pelmora
