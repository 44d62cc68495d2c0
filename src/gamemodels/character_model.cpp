#include "gamemodels/character_model.h"

namespace pelmora {

void CharacterModel::UpdateUnlockedCharacterIds() {}

}  // namespace pelmora
