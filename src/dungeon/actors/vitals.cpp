#include "dungeon/actors/vitals.h"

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

}  // namespace pelmora
