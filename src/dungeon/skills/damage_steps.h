// Steps that many acts and skills share.
#pragma once
#include <optional>
#include <vector>

#include "base/random.h"
#include "dungeon/core/damage_cause.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {
struct SideEffect;
}

namespace pelmora::Proc {

struct Hurt {
    DamageCause Cause;
    SkillDamageAttribute Attributes{};
    bool IsCritical = false;
    bool IsWakeUpDeepSleep = false;
    bool IsLostExp = false;
};
// The damage with all that follows: the number, the flinch, death, experience. A sender is who gets the experience.
Routine Damage(CharacterBase* sender, CharacterBase& target, int32_t damage, Hurt hurt, MainSystem& sys);
// Only what follows: death, if it has no hit points left, and experience.
Routine DieIf(CharacterBase* attacker, CharacterBase& target, Hurt hurt, MainSystem& sys);
// False for the last boss of a floor, whose death is an event. Any other boss becomes a pseudo boss by this call.
bool DiesLikeAnybody(Enemy& enemy, MainSystem& sys);
// Whether it wakes the target from deep sleep is drawn at the call; all else when the routine runs.
Routine DirectDamage(Player& player, CharacterBase& target, int32_t damage, bool isCritical, CauseType cause,
                     MainSystem& sys);
Routine DirectDamage(Enemy& enemy, CharacterBase& target, int32_t damage, MainSystem& sys);
Routine ReflectDirectDamageIf(CharacterBase& attacker, CharacterBase& defender, std::vector<int32_t> damages,
                              MainSystem& sys);

Routine EffectPopupResist(CharacterBase& target, MainSystem& sys, bool isShowLogMessage = true);
// Which worn piece a curse strikes, unless it is warded off; none: there is nothing to curse.
std::optional<SideEffect> DrawCurse(Player& player, RandomBase& random);
Routine CurseEquipment(Player& player, MainSystem& sys);
Routine Elixir(CharacterBase& target, MainSystem& sys);
Routine TryTransformEnemy(CharacterBase& target, std::optional<int32_t> enemyMasterId, bool onlyFloorPopup,
                          MainSystem& sys);

enum class BlastDamageType : int32_t { Hp1 = 0, HpHalf = 1, Range = 2, Death = 3 };
constexpr BlastDamageType ConvertBlastDamageType(int32_t masterValue) {  // of what the player suffers
    return masterValue == 0 ? BlastDamageType::Hp1 : BlastDamageType::HpHalf;
}
struct BlastDamage {
    BlastDamageType Type{};
    int32_t MinValue = 0, MaxValue = 0;  // of a range
    int32_t GetDamage(const CharacterBase& target, RandomBase& random) const;
};
struct Blast {
    CharacterBase* Sender = nullptr;  // none: it is just there
    Loc SenderLoc;
    EnemyList Involved, Secondary;  // the enemies that it damages; the bombers that it sets off
    DamageCause Cause;
    BlastDamage SenderDamage, PlayerDamage, EnemyDamage;
};
Routine Explode(Blast blast, MainSystem& sys);

}  // namespace pelmora::Proc
