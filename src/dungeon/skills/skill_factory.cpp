#include <array>

#include "dungeon/skills/skill_base.h"

namespace pelmora {

const SkillKind& SkillFactory::Find(SkillType id) {
    static const auto index = [] {
        std::array<const SkillKind*, 8192> all;
        static const SkillKind none;
        all.fill(&none);
        for (const auto& list :
             {kStatusSkills, kCureSkills, kFoodSkills, kDamageSkills, kScrollSkills, kEquipmentSkills, kTrapSkills,
              kEnemySkills, kBossSkills, kHealCrystals, kAttackCrystals, kRoomCrystals, kOtherCrystals})
            for (const auto& kind : list) all[std::size_t(kind.Id)] = &kind;
        return all;
    }();
    return *index[std::size_t(id) % index.size()];
}

}  // namespace pelmora
