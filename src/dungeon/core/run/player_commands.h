#pragma once
#include "dungeon/fwd.h"

namespace pelmora {

enum class Dir : int32_t;
struct PlayerActRecord;

// What the player does in a turn. Each command checks itself and queues an act; one that is impossible only turns the
// player or does nothing, and no turn passes.
class PlayerCommands {
public:
    explicit PlayerCommands(MainSystem& sys) : _sys(sys) {}
    void Execute(const PlayerActRecord& command);  // MainSystem::Execute is the one door to it
    void ExecutePlayerStay();                      // the turn's start issues these two by itself
    void ExecutePlayerSleeping();

private:
    template <class T, class... Args>
    void Do(Args&&... args);  // an act of the player
    void AskAgain();          // after a command that is refused

    void ExecutePlayerMove(Dir dir);
    void ExecutePlayerAttack();
    void ExecutePlayerStepping();

    void ExecutePlayerUseItem(ItemRef item, ItemRef target);
    void ExecutePlayerUseFootItem(FieldItemRef item, ItemRef target);
    void UseOnTarget(ItemRef item, FieldItemRef foot, ItemRef target);
    void ExecutePlayerIdentifyItem(ItemRef used, ItemRef target, FieldItemRef usedFootItem);
    void ExecutePlayerIdentifyFootItem(ItemRef used, FieldItemRef target);
    void ExecutePlayerThrowItem(ItemRef item, bool isHitFeedInReplay);
    void ExecutePlayerThrowFootItem(FieldItemRef item, bool isHitFeedInReplay);
    void ExecutePlayerShoot();
    void ExecutePlayerPutItem(ItemRef item);
    void ExecutePlayerSwapItem(ItemRef item, FieldItemRef footItem);

    MainSystem& _sys;
};

}  // namespace pelmora
