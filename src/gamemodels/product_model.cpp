#include "gamemodels/product_model.h"

namespace pelmora {}  // namespace pelmora
