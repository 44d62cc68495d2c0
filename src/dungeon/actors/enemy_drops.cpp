#include "dungeon/actors/enemy.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/status_type.h"

namespace pelmora {

void Enemy::OnDied(DeathCauseType cause, bool isItemDropPromised) {
    CharacterBase::OnDied(cause, isItemDropPromised);
    if (cause != DeathCauseType::System && cause != DeathCauseType::OwnerDied) {
        const bool isCounted = StepEnemyCrystalDropCountdown(Sys);  // counts down even when a status promises the drop
        DropItemIf(isCounted || IsStatus(StatusType::PromiseCrystalDrop), isItemDropPromised);
    }
    if (cause == DeathCauseType::System || !IsBoss() || IsPseudoBoss) {
        Sys.RemoveEnemy(*this, cause);
    } else {
        Sys.OnBossDied(_master);
        SetVisible(true);
        RemoveStatusAll();
        if (_master.SecondFormEnemyMasterId) PlayWalk();
    }
    const bool isKill = cause == DeathCauseType::Player || cause == DeathCauseType::SelfDestruction ||
                        cause == DeathCauseType::DestructionInvolved || cause == DeathCauseType::Poison;
    if (isKill && !Sys.Dungeon().IsBossRush()) Sys.AchievementRecorder.IncreaseKilledCount(Id());
}

// Drops the stolen item and promised drops; only without those is a random drop drawn.
bool Enemy::DropItemIf(bool isCrystalDropPromised, bool isItemDropPromised) {
    bool isDropped = false;
    if (auto stolen = std::exchange(StolenItem, nullptr)) isDropped = DropItemToFloor(std::move(stolen), Loc(), Sys);
    const auto dropItem = [&](bool isPromised) {
        return !IsLooted &&
               DropItemFromProbability(_master, Loc(), Statuses().ItemDropProbabilityBonus(), isPromised, Sys);
    };
    const bool isCrystal = isCrystalDropPromised && DropCrystalFromProbability(_master, Loc(), true, Sys);
    isDropped |= isCrystal || (isItemDropPromised && dropItem(true));
    return isDropped || DropCrystalFromProbability(_master, Loc(), false, Sys) || dropItem(false) ||
           DropGoldFromProbability();
}
bool Enemy::DropGoldFromProbability() {
    if (_master.GoldBaseValue < 1 || !Sys.IsFirePermyriad(_master.GoldDropProbability)) return false;
    const int32_t sign = Sys.Random().Next(2) == 0 ? 1 : -1;
    const int32_t rate = Utils::RandomRange(0, _master.GoldCorrectionRate, Sys.Random());
    const int32_t change = int32_t(float(_master.GoldBaseValue * sign * rate) / 100);
    const auto* gold = Sys.MasterGetter().FindGoldItemMaster();
    return gold && DropItemToFloor(gold->Id, std::max(1, _master.GoldBaseValue + change), Loc(), Sys);
}

ItemRef Enemy::TakeAwayStealableItem() {
    if (StolenItem) return std::exchange(StolenItem, nullptr);
    if (IsLooted) return nullptr;
    auto item = ChooseDropItemOrNull(_master, Sys);
    IsLooted = item != nullptr;
    return item;
}

}  // namespace pelmora
