#include <array>

#include "dungeon/skills/skill_base.h"

namespace pelmora {

const SkillKind& SkillFactory::Find(SkillType id) {
    static constexpr SkillKind none;
    static const auto index = [] {
        std::array<const SkillKind*, 8192> all;
        all.fill(&none);
        for (const auto& list : {kStatusSkills, kCureSkills,   kFoodSkills,      kGrowthSkills,   kDamageSkills,
                                 kScrollSkills, kWandSkills,   kEquipmentSkills, kTrapSkills,     kBlastSkills,
                                 kEnemySkills,  kBossSkills,   kHealCrystals,    kAttackCrystals, kRangedCrystals,
                                 kRoomCrystals, kBoonCrystals, kThrustSkills,    kSideEffects,    kFireBreath})
            for (const auto& kind : list) all[std::size_t(kind.Id)] = &kind;
        return all;
    }();
    return std::size_t(id) < index.size() ? *index[std::size_t(id)] : none;
}

}  // namespace pelmora
