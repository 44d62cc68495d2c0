#include "dungeon/core/adjacent_enemy_checker.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "masterdata/status_type.h"

namespace pelmora {

Dir AdjacentEnemyChecker::Update(const Player& player, const EnemyList& enemies, const Floor& floor) {
    std::array<const Enemy*, 8> next{};
    bool isFacingEnemy = false;
    for (const Enemy* enemy : enemies)
        ForEachLoc(*enemy, [&](Loc loc) {
            if (!loc.IsNeighbor(player.Loc())) return;
            const Dir dir = player.Loc().Toward(loc);
            isFacingEnemy |= dir == player.Dir;
            if (floor.CanAdvance(player.Loc(), dir, true)) next[std::size_t(dir)] = enemy;
        });
    const auto prev = std::exchange(_prev, next);
    if (isFacingEnemy || player.IsStatusAny(StatusType::DeepSleep, StatusType::Blindness)) return player.Dir;

    std::vector<Dir> weakest;
    int32_t hp = 0;
    for (const Dir dir : Dirs::All) {
        const Enemy* enemy = next[std::size_t(dir)];
        if (!enemy || std::ranges::find(prev, enemy) != prev.end()) continue;
        if (enemy->IsGhostFamily() && !player.IsVisibleGhost()) continue;
        if (weakest.empty() || enemy->Hp() < hp) weakest.clear(), hp = enemy->Hp();
        if (enemy->Hp() == hp) weakest.push_back(dir);
    }
    if (weakest.empty()) return player.Dir;
    if (weakest.size() == 1) return weakest[0];
    // Several have the fewest HP: the smallest turn towards any enemy, also one that stood there before.
    for (int steps = 1; steps <= 3; steps++)
        for (const Dir dir : {Anticlockwise(player.Dir, steps), Clockwise(player.Dir, steps)})
            if (next[std::size_t(dir)]) return dir;
    return player.Dir;
}

}  // namespace pelmora
