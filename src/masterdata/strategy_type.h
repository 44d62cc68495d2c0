#pragma once
#include <cstdint>

namespace pelmora {

// The routine by which an enemy decides.
enum class StrategyType : int32_t {
    Normal = 0,
    ArrowAttack = 1,
    Runaway = 2,
    MoveRandom = 3,
    RunawayDoubleSpeed = 4,
    Sleep = 5,
    Blast = 6,
    Division = 7,
    DevilOrDevilDragon = 8,
    Npc = 9,
    DivisionByPhysicalDamage = 10,
    Blocker = 11,
    BossKnight = 12,
    SwordSlimeOriginal = 13,
    SwordSlimeClone = 14,
    NaiveRunaway = 15,
    NormalButCannotDirectAttack = 16,
    BreadPursuer = 17,
    DivisionByPhysicalDamageCrown = 18,
    AttributeChanger = 19
};

// Where the player must stand for an enemy to use its skill.
enum class SkillConditionType : int32_t {
    None = 0,
    CanDirectAttack = 1,
    Neighbor = 2,
    NeighborOrSameRoom = 3,
    StraightLine = 4,
    Any = 5,
    SameRoomInRange = 6,
    ForSatanDragon = 7,
    NeighborOrSameRoomInRange = 8,
    CanDirectAttackAndTargetStatusIsInvincible = 9,
    CanDirectAttackAndTargetStatusIsDoubleSpeed = 10,
    BreadPursuerAndTargetStatusIsInvincible = 11,
    BreadPursuerAndTargetStatusIsDoubleSpeed = 12
};

}  // namespace pelmora
