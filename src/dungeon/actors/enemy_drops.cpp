#include "dungeon/actors/enemy.h"
#include "dungeon/core/main_system.h"

namespace pelmora {

void Enemy::OnDied(DeathCauseType cause, bool isItemDropPromised) {
    CharacterBase::OnDied(cause, isItemDropPromised);
    if (cause != DeathCauseType::System && cause != DeathCauseType::OwnerDied) {
        const bool isCounted = Sys.StepEnemyCrystalDropCountdown();  // also when the status promises it anyway
        DropItemIf(isCounted || IsStatus(StatusType::PromiseCrystalDrop), isItemDropPromised);
    }
    if (cause == DeathCauseType::System || !IsBoss() || IsPseudoBoss)
        Sys.RemoveEnemy(*this, cause);
    else
        Sys.OnBossDied(_master);
    const bool isKill = cause == DeathCauseType::Player || cause == DeathCauseType::SelfDestruction ||
                        cause == DeathCauseType::DestructionInvolved || cause == DeathCauseType::Poison;
    if (isKill && !Sys.Dungeon().IsBossRush()) Sys.IncreaseEnemyKilledCount(Id());
}
bool Enemy::DropItemIf(bool, bool) {
    return false;
}
ItemRef Enemy::TakeAwayStealableItem() {
    return nullptr;
}

}  // namespace pelmora
