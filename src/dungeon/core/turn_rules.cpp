#include "dungeon/core/turn_rules.h"

#include "dungeon/actors/character_base.h"
#include "dungeon/core/main_system.h"

namespace pelmora {

int32_t SatietyUpdater::Update(float decrementFactor) {
    _value += decrementFactor == 1 ? 1000 : int32_t(decrementFactor * 1000);
    if (_value < _decrementTurns * 1000) return 0;
    _value -= _decrementTurns * 1000;
    return 1;
}

void HpNaturalHealingUpdater::UpdateMaxHp(int32_t maxHp) {
    _delta = int32_t(float(maxHp) / float(_healingTurns) * 1000);
}
int32_t HpNaturalHealingUpdater::NextTurn() {
    const int32_t sum = _delta + HpFraction;
    HpFraction = sum % 1000;
    return sum / 1000;
}

namespace AbilityFactor {

namespace {
// Killers and protectors stand in the order of the enemy types.
std::optional<float> Product(const CharacterBase& character, AbilityType first, EnemyType type) {
    if (type < EnemyType::Beast || type > EnemyType::Devil) return {};
    return character.GetAbilityProductValue(AbilityType(int(first) + int(type) - 1));
}
}  // namespace

int32_t EnemyKiller(const CharacterBase& attacker, int32_t damage, EnemyType type) {
    const auto factor = Product(attacker, AbilityType::BeastKiller, type);
    return factor ? int32_t(*factor * float(damage)) : damage;
}
int32_t EnemyProtector(const CharacterBase& target, int32_t damage, EnemyType type) {
    const auto factor = Product(target, AbilityType::BeastProtector, type);
    return factor ? int32_t((1 - *factor) * float(damage) + float(damage)) : damage;
}

}  // namespace AbilityFactor

Routine DowngradingEquipmentResult::LogResult(MainSystem& sys) const {
    constexpr std::string_view kTerms[] = {"", "LowerLimitFormat", "GuardedFormat", "DowngradedFormat"};
    if (Type != DowngradingEquipmentResultType::None)
        sys.Message("SkillDowngradingEquipment." + std::string(kTerms[int(Type)]), EquipmentNamePre);
    co_await Seconds(0.4f);
}

bool IsCapturable(DeathCauseType cause, const CharacterBase& target) {
    if (cause == DeathCauseType::System) return false;
    return target.IsStatus(StatusType::EnemyCaptureSuccessRateUp) || cause == DeathCauseType::Player ||
           cause == DeathCauseType::Poison || target.IsStatus(StatusType::EnemyCaptureSuccessPromise);
}

}  // namespace pelmora
