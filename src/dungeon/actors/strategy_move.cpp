#include "dungeon/actors/strategy.h"

namespace pelmora {

bool Strategy::Logic_MoveDefault(Plan p) {
    return IsPlayerSeen(p) && TryApproach(p, _playerNextLoc);
}
bool Strategy::Logic_MovePassage(Plan) {
    return false;
}
bool Strategy::Logic_MoveRoom(Plan) {
    return false;
}
bool Strategy::Logic_MoveRandom(Plan) {
    return false;
}
bool Strategy::Logic_Runaway(Plan) {
    return false;
}
bool Strategy::Logic_NaiveRunaway(Plan) {
    return false;
}
bool Strategy::Logic_Confusion(Plan) {
    return false;
}
bool Strategy::Logic_Blindness(Plan) {
    return false;
}
bool Strategy::Logic_ShootArrowAttack(Plan) {
    return false;
}

}  // namespace pelmora
