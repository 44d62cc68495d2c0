#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"

namespace pelmora {

bool Strategy::Logic_BreadPursuer(Plan) {
    return false;
}
// Large bosses fight from where they stand and come nearer within their room.
bool Strategy::Logic_Boss(Plan p) {
    if (IsStealth()) return Stay(p);
    return TryDirectBossAttack(p) || Logic_MoveQuad(p) || Stay(p);
}
bool Strategy::Logic_Blocker(Plan p) {
    if (p.enemy.IsBlindness() || p.enemy.IsStatus(StatusType::Confusion)) return Stay(p);
    return (!IsStealth() && Logic_SkillAttack(p)) || Stay(p, p.loc.Toward(_playerNextLoc));
}

}  // namespace pelmora
