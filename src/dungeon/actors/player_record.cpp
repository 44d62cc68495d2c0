#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"
#include "tasks/scheduler.h"

namespace pelmora {

std::unique_ptr<Player> PlayerFactory::Create(MainSystem& sys, const CharacterMaster& master, pelmora::Loc loc,
                                              int32_t level, bool isSkinDiving) {
    auto player = std::make_unique<Player>(sys, master, loc, Dir::S, HpData{master.InitialHp, master.InitialHp});
    player->IsSkinDiving = isSkinDiving;
    // Not the run's own generator: the raised player is part of every snapshot.
    auto random = XorshiftRandom::FromLongSeed(uint64_t(Scheduler::Current().Now().Ticks));
    for (; level > 1; level--) player->ForceLevelUp(random);
    return player;
}
std::unique_ptr<Player> PlayerFactory::Create(MainSystem&, const PlayerInterruptionData&, const CharacterMaster&) {
    return nullptr;
}
PlayerInterruptionData Player::ToInterruptionData() const {
    return {};
}

}  // namespace pelmora
