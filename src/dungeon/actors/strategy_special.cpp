#include "dungeon/actors/strategy.h"

namespace pelmora {

bool Strategy::Logic_BreadPursuer(Plan) {
    return false;
}
bool Strategy::Logic_Boss(Plan) {
    return false;
}
bool Strategy::Logic_Blocker(Plan) {
    return false;
}

}  // namespace pelmora
