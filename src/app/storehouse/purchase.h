// The one flow through which everything at home is bought. Nothing is paid before its last question is answered.
#pragma once
#include <optional>

#include "app/storehouse/dialog_user.h"
#include "app/storehouse/shop_navigation_type.h"

namespace pelmora {

struct ProductMaster;
struct ShopMaster;

namespace Purchase {

// No value: the row was bought. MyBag: the baggage is full and the player wants to sort it. Else Back.
// Master rows outlive every flow.
Task<std::optional<ShopNavigationType>> BuyAsync(DialogUser user, const ShopMaster& row);

// True when the product was bought. The result text gets the product's name as {0}.
Task<bool> BuyAsync(DialogUser user, const ProductMaster& product, std::string resultTextFormat);

}  // namespace Purchase
}  // namespace pelmora
