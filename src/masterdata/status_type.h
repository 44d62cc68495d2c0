#pragma once
#include <cstdint>
#include <optional>
#include <vector>

namespace pelmora {

enum class AbilityType : int32_t;

// A character's status. Stored and looked up one at a time, though the values are bits.
enum class StatusType : int32_t {
    None = 1,
    LightSleep = 1 << 1,
    DeepSleep = 1 << 2,
    Sleep = 1 << 3,
    Blindness = 1 << 4,
    Eyewash = 1 << 6,
    RevealEnemy = 1 << 7,
    Confusion = 1 << 8,
    OffenseUp = 1 << 9,
    DefenseUp = 1 << 10,
    DoubleSpeed = 1 << 11,
    HalfSpeed = 1 << 12,
    Seal = 1 << 13,
    Invincible = 1 << 14,
    PersistentPoison = 1 << 15,
    Stealth = 1 << 16,
    PromiseCrystalDrop = 1 << 17,
    ItemDropProbabilityBonus = 1 << 18,
    ExpBonus = 1 << 19,
    Shadowbind = 1 << 20,
    DirectAttackReflection = 1 << 21,
    Awakening = 1 << 22,
    TimeBomb = 1 << 23,
    Adversity = 1 << 24,
    EnemyCaptureSuccessRateUp = 1 << 25,
    EnemyCaptureSuccessPromise = 1 << 26,
    EnemyAttributeChangeCountdown = 1 << 27,
    PowerCharged = 1 << 28
};

// One status as a suspended run stores it.
struct StoredStatus {
    StatusType Type{};
    int32_t ElapsedTurns = 0;
    std::vector<int32_t> Params;
};
// The data are the permanent flags, then for each status: how many values follow, its type, its elapsed turns and its
// parameters. Throws a FormatException for anything else.
std::vector<StoredStatus> ParseStoredStatuses(const std::vector<int32_t>& data);

std::optional<AbilityType> ToGuardAbilityType(StatusType status);

}  // namespace pelmora
