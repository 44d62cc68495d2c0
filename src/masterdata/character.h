#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/condition.h"
#include "masterdata/drama_actor.h"
#include "masterdata/skill.h"

namespace pelmora {

// A side effect of eating, for characters with the ability for it.
struct CharacterSkillEntry {
    pelmora::Skill Skill;
    int32_t Probability = 0;  // weight
    FIELDS(Skill, Probability)
    REQUIRED(Skill)
};

struct CharacterMaster {
    int32_t Id = 0;
    int32_t Order = 0;
    std::string Name;
    std::string Description;
    int32_t ImageId = 0;
    DramaActorDisplay Actor;
    std::string UnlockMessage;
    std::shared_ptr<pelmora::UnlockCondition> UnlockCondition;
    int32_t InitialHp = 0;
    int32_t Power = 0;
    int32_t ItemMaxCount = 0;
    int32_t CrystalMaxCount = 0;
    std::vector<Ability> Abilities;
    std::vector<CharacterSkillEntry> SkillEntries;
    std::vector<int32_t> HeadgearItemIds;
    std::string Memo;
    FIELDS(Id, Order, Name, Description, ImageId, Actor, UnlockMessage, UnlockCondition, InitialHp, Power, ItemMaxCount,
           CrystalMaxCount, Abilities, SkillEntries, HeadgearItemIds, Memo)
    REQUIRED(Actor)
    MASTERS
    std::vector<const ItemMaster*> HeadgearItemMasters() const;
};

// A level's experience and its gains.
struct PlayerExpMaster {
    int32_t Id = 0;
    int32_t Level = 0;
    int32_t AttackBaseValue = 0;
    int32_t Exp = 0;
    std::string Memo;
    FIELDS(Id, Level, AttackBaseValue, Exp, Memo)
};

}  // namespace pelmora
