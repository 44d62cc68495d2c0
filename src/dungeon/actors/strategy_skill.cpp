#include "dungeon/actors/strategy.h"

namespace pelmora {

bool Strategy::Logic_SkillAttack(Plan) {
    return false;
}

}  // namespace pelmora
