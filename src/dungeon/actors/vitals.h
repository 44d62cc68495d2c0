// Hit points and satiety, and what turns do to them: in thousandths, so that fractions add up and survive a suspended
// run.
#pragma once
#include <algorithm>
#include <cstdint>

namespace pelmora {

struct HpData {
    int32_t Hp = 0, MaxHp = 0;
    bool operator==(const HpData&) const = default;
};

struct SatietyData {
    SatietyData() = default;
    SatietyData(int32_t satiety, int32_t maxSatiety)
        : MaxSatiety(std::max(1, maxSatiety)), Satiety(std::clamp(satiety, 0, MaxSatiety)) {}
    int32_t MaxSatiety = 1, Satiety = 0;
    bool operator==(const SatietyData&) const = default;
};

class SatietyUpdater {
public:
    explicit SatietyUpdater(int32_t decrementTurns, int32_t value = 0)
        : _decrementTurns(decrementTurns), _value(value) {}
    int32_t Update(float decrementFactor);  // one turn; what is lost now, 0 or 1
    int32_t ToInterruptionData() const { return _value; }

private:
    int32_t _decrementTurns, _value;
};

class HpNaturalHealingUpdater {
public:
    HpNaturalHealingUpdater(int32_t maxHp, int32_t healingTurns, int32_t fraction)
        : HpFraction(fraction), _healingTurns(healingTurns) {
        UpdateMaxHp(maxHp);
    }
    void UpdateMaxHp(int32_t maxHp);
    int32_t NextTurn();  // what is healed now
    int32_t HpFraction;

private:
    int32_t _healingTurns, _delta = 0;
};

// Low hit points, low satiety.
struct ThresholdChecker {
    int32_t Percent = 0;
    bool EqualOrLessThan(int32_t numerator, int32_t denominator) const {
        return float(numerator) / float(denominator) <= float(Percent) / 100;
    }
};

}  // namespace pelmora
