#include "dungeon/core/main_system.h"
#include "dungeon/skills/skill_base.h"

namespace pelmora {

namespace {

Routine Warp(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    return sys.Warp(sender);
}

constexpr SkillStep kHeal[] = {{SkillType::CureHp}};
constexpr SkillStep kHealAndWarp[] = {{SkillType::CureHp}, {.Do = Warp}};

constexpr SkillKind kAll[] = {
    {.Id = SkillType::CrystalHeal, .Steps = kHeal},
    {.Id = SkillType::CrystalHealAndWarp, .Steps = kHealAndWarp},
};

}  // namespace

const std::span<const SkillKind> kHealCrystals = kAll;

}  // namespace pelmora
