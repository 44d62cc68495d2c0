#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/motion.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {
int32_t RandomChooseMaxHpIncreaseValueOnLevelChanged(RandomBase& random) {
    constexpr int32_t kWeights[] = {10, 22, 35, 22, 10, 1};
    return 2 + Utils::ChooseWithProbability(kWeights, random);
}
}  // namespace

void Player::ObtainExp(int32_t exp, RandomBase& random) {
    _exp += exp;
    const auto info = Sys.MasterGetter().PlayerExpTable().CalcExpInfo(_exp);
    for (int32_t left = info.Level - Level; left > 0; left--) {
        Level = Level + 1;
        IncreaseMaxHp(RandomChooseMaxHpIncreaseValueOnLevelChanged(random));
    }
    ExpGauge = info.Gauge;
    AttackBaseValue = info.AttackBaseValue;
}
void Player::ForceLevelUp(RandomBase& random) {
    const auto& table = Sys.MasterGetter().PlayerExpTable();
    if (Level < table.PlayerMaxLevel()) ObtainExp(table.GetExpRequiredToLevel(Level + 1) - _exp, random);
}
int32_t Player::ForceLevelDown(RandomBase& random) {
    if (Level < 2) return 0;
    const auto& table = Sys.MasterGetter().PlayerExpTable();
    const int32_t old = _exp;
    _exp = table.GetExpRequiredToLevel(Level) - 1;
    const auto info = table.CalcExpInfo(_exp);
    DecreaseMaxHp(RandomChooseMaxHpIncreaseValueOnLevelChanged(random));
    ExpGauge = info.Gauge;
    AttackBaseValue = info.AttackBaseValue;
    Level = Level - 1;
    return old - _exp;
}

Routine Player::CelebrateLevel() {
    Sys.Message(RunTexts::LevelUpMessageFormat, Name(), LevelValue());
    Sys.Play(SoundEffects::PlayerLevelUp);
    co_await Action(Motion::Joy1, 0.5f);
}

}  // namespace pelmora
