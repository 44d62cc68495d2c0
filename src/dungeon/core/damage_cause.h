#pragma once
#include <cstdint>

#include "base/flags.h"
#include "dungeon/core/loc.h"

namespace pelmora {

class CharacterBase;

enum class CauseType : int32_t {
    PlayerDirectAttack = 0,
    PlayerArrowAttack = 1,
    PlayerItemThrowing = 2,
    Poison = 3,
    PlayerSelfDestruction = 4,
    Enemy = 5,
    EnemyDirectAttackReflection = 6,
    Trap = 7,
    ItemGold = 8,
    ItemMagic = 9,
    ItemPotion = 10,
    ItemWand = 11,
    ItemFood = 12,
    ItemWeapon = 13,
    ItemShield = 14,
    ItemArrow = 15,
    ItemRing = 16,
    ItemCrystal = 17,
    Hunger = 18
};

// What a damage must not set off.
enum class CauseAttribute : int32_t { None = 0, DisallowEnemyDivision = 1, DisallowEnemyBlast = 2 };
void IsFlags(CauseAttribute);

struct DamageCause {
    CauseType Type{};
    int32_t SourceMasterId = 0;  // of the enemy, trap or item behind it
    pelmora::CauseAttribute CauseAttribute{};

    bool DisallowEnemyDivision() const {
        return HasFlag(CauseAttribute, pelmora::CauseAttribute::DisallowEnemyDivision);
    }
    bool DisallowEnemyBlast() const { return HasFlag(CauseAttribute, pelmora::CauseAttribute::DisallowEnemyBlast); }
    bool IsItemDropPromised() const { return Type == CauseType::EnemyDirectAttackReflection; }
    bool operator==(const DamageCause&) const = default;
};

enum class DeathCauseType : int32_t {
    Player = 0,
    Enemy = 1,
    Trap = 2,
    System = 3,
    SelfDestruction = 4,
    DestructionInvolved = 5,
    Poison = 6,
    OwnerDied = 7
};

enum class SkillDamageAttribute : int32_t { None = 0, Fire = 1, Ice = 2, Thunder = 8, MetalBodyDefenseBreak = 16 };
void IsFlags(SkillDamageAttribute);

// How an enemy's blow will end; drawn when the blow is planned.
struct DirectDamageResult {
    int32_t Damage = 0;
    bool IsMiss = false;
    bool IsHit() const { return !IsMiss; }
};

enum class FindFrontResultType : int32_t { Nothing = 0, Character = 1, Wall = 2 };

// What a straight line from a cell meets first.
struct FindFrontResult {
    FindFrontResultType Type{};
    Loc DestinationLoc, PrevDestinationLoc;
    CharacterBase* Target = nullptr;

    bool IsWallCollided() const { return Type == FindFrontResultType::Wall; }
    Loc FallLoc() const {
        return IsWallCollided() ? PrevDestinationLoc : DestinationLoc;
    }  // where a thrown thing lands
};

}  // namespace pelmora
