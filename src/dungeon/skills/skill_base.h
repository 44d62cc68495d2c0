// An effect of an item, a trap or an enemy. What it does is a row (SkillKind) in the file of its kin:
//     {.Id = SkillType::Bread, .Use = Bread}
// and a function of a few steps that reads its numbers from the master record. What a row leaves out does nothing.
#pragma once
#include <optional>
#include <span>

#include "dungeon/core/damage_cause.h"
#include "dungeon/fwd.h"
#include "masterdata/skill.h"
#include "tasks/routine.h"

namespace pelmora {

struct EnemyMaster;
struct ItemMaster;
struct TrapMaster;
struct StatusSkill;
enum class Effect : uint8_t;
enum class SoundEffects : uint8_t;

enum class SkillOwnerType : int32_t { Enemy = 0, Item = 1, Trap = 2, PlayerSelfDestruction = 3 };
enum class SkillExecuteType : int32_t { Normal = 0, TargetSelection = 1 };

// The enemy, trap or item that has the skill; it is recorded as the cause of a death.
struct SkillOwner {
    SkillOwnerType Type{};
    const EnemyMaster* Enemy = nullptr;
    const ItemMaster* Item = nullptr;
    const TrapMaster* Trap = nullptr;
    pelmora::CauseType CauseType() const;
    int32_t SourceMasterId() const;
    bool IsBreadOwner() const;
    DamageCause ToDamageCause() const;
};

// A side effect of an enemy's blow: decided before it, shown with it, applied after it.
struct SideEffect {
    bool IsGuarded = false;
    ItemRef Equipment;  // of a curse
};

using SkillUse = Routine (*)(const SkillBase&, CharacterBase& sender, MainSystem&);

struct SkillKind {
    SkillType Id{};
    SkillUse Use = nullptr;  // on oneself
    Routine (*UseOn)(const SkillBase&, CharacterBase& sender, ItemRef target, MainSystem&) = nullptr;
    // When it is thrown or zapped.
    Routine (*Hit)(const SkillBase&, CharacterBase& sender, CharacterBase& target, MainSystem&) = nullptr;
    // An enemy's skill.
    Routine (*Apply)(const SkillBase&, Enemy& sender, CharacterBase& target, MainSystem&) = nullptr;
    bool HitsLikeUse = false;             // instead of Hit: as if the target had used it
    const StatusSkill* Status = nullptr;  // for those that only put a status on somebody

    SkillDamageAttribute DamageAttributes{};
    pelmora::SkillExecuteType ExecuteType{};
    bool IsMoveNextFloorRequested = false;
    bool IsEscape = false;
    bool HidesWandHitEffect = false;
    bool IsAdditional = false;  // comes after a blow that hit
    // All three or none; nothing is decided where it would do nothing.
    std::optional<SideEffect> (*DecideSideEffect)(CharacterBase& target, RandomBase&) = nullptr;
    Routine (*PlaySideEffect)(const SideEffect&, CharacterBase& target, MainSystem&) = nullptr;
    Routine (*ApplySideEffect)(const SkillBase&, const SideEffect&, CharacterBase& target, MainSystem&) = nullptr;
    bool (*IsEffective)(const SkillBase&, CharacterBase& target) = nullptr;  // none: always
    // Whether an enemy starts to use it on the player; none: always. Nobody asks when it rides on a blow or meets
    // somebody else, so Apply must not rely on it.
    bool (*IsValidApply)(const SkillBase&, Enemy&, Player&, Loc playerNextLoc) = nullptr;
};

class SkillBase {
public:
    // A skill made of others builds them on the spot, with its own owner: SkillBase(SkillType::CureHp, {30},
    // skill.Owner).
    SkillBase(const std::optional<Skill>& skill, SkillOwner owner);
    SkillBase(SkillType id, std::vector<int32_t> values, SkillOwner owner)
        : SkillBase(Skill{id, std::move(values)}, owner) {}

    SkillOwner Owner;
    const SkillKind& Kind() const { return *_kind; }
    SkillType SkillId() const { return _skill.Id; }
    const std::vector<int32_t>& Values() const { return _skill.Values; }
    int32_t GetValue(int index, int32_t otherwise = 0) const {
        return std::size_t(index) < Values().size() ? Values()[std::size_t(index)] : otherwise;
    }
    bool IsSideEffect() const { return _kind->DecideSideEffect != nullptr; }
    std::optional<SkillEscapeDungeonType> EscapeType() const;  // only for escape skills
    bool IsEffective(CharacterBase& target) const { return !_kind->IsEffective || _kind->IsEffective(*this, target); }

    // To be awaited while the skill lives.
    Routine Use(CharacterBase& sender, MainSystem& sys) const;
    Routine Use(CharacterBase& sender, ItemRef target, MainSystem& sys) const;
    Routine Hit(CharacterBase& sender, CharacterBase& target, MainSystem& sys) const;
    Routine Apply(Enemy& sender, CharacterBase& target, MainSystem& sys) const;

    // ── shared steps
    int32_t DrawDamage(MainSystem& sys) const;  // between the first two values
    Routine DamageInternal(CharacterBase& target, int32_t damage, CharacterBase& sender, MainSystem& sys,
                           bool isShowLog = true) const;

private:
    Skill _skill;
    const SkillKind* _kind;
};

// Skills made of others. Their rows read like this:
//     .Use = Steps<As<SkillType::CureHp>, WarpAway>  one after another
//     .Use = InRoom<As<SkillType::Confusion>>        on every enemy of the user's room, or beside him in a passage
Routine UseAs(SkillType id, const SkillBase& outer, CharacterBase& sender, MainSystem& sys);
Routine RunSteps(std::span<const SkillUse> steps, const SkillBase& skill, CharacterBase& sender, MainSystem& sys);
Routine ApplyInRoom(SkillUse apply, const SkillBase& skill, CharacterBase& sender, MainSystem& sys);

template <SkillType id>  // another skill with the values and the owner of this one
Routine As(const SkillBase& outer, CharacterBase& sender, MainSystem& sys) {
    return UseAs(id, outer, sender, sys);
}
template <SkillUse... steps>
Routine Steps(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    static constexpr SkillUse kSteps[] = {steps...};
    return RunSteps(kSteps, skill, sender, sys);
}
template <SkillUse apply>
Routine InRoom(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return ApplyInRoom(apply, skill, sender, sys);
}

// ── steps of many skills
// In the character's room and its entrances; in a passage, the adjacent ones.
EnemyList CollectEnemiesAround(const CharacterBase& who);
EnemyList SortedByRow(EnemyList enemies);  // those in the north first, and in a row those in the east
void RecoverySatiety(CharacterBase& eater, int32_t value, MainSystem& sys);  // with the line about it
Routine WarpAway(const SkillBase&, CharacterBase& sender, MainSystem& sys);
Routine WaitForMessages(MainSystem& sys);  // until the log has shown them
Routine LogNotWorking(MainSystem& sys);
// Plays an effect on a character with its sound, and runs the work when the effect reaches the frame.
Routine WorkUnder(Effect effect, SoundEffects sound, int frame, CharacterBase& target, Routine work, MainSystem& sys);
// Shows a dark ball pressing on the target, and runs the blow at its peak.
Routine WeighDown(CharacterBase& target, float scale, Routine blow, MainSystem& sys);

namespace SkillFactory {
const SkillKind& Find(SkillType id);  // an unknown one does nothing
}

// One list for each file of skills.
extern const std::span<const SkillKind> kStatusSkills, kCureSkills, kFoodSkills, kGrowthSkills, kDamageSkills,
    kScrollSkills, kWandSkills, kEquipmentSkills, kTrapSkills, kBlastSkills, kEnemySkills, kBossSkills, kHealCrystals,
    kAttackCrystals, kRangedCrystals, kRoomCrystals, kBoonCrystals, kThrustSkills, kFireBreath, kSideEffects;

}  // namespace pelmora
