#include "gamemodels/shop_model.h"

namespace pelmora {

void ShopModel::UpdateLineup() {}

}  // namespace pelmora
