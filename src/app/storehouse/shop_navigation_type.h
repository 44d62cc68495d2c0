#pragma once
#include <cstdint>

namespace pelmora {

// Where the player wants to go from a shop or a purchase.
enum class ShopNavigationType : int32_t { Back = 0, MyBag = 1, MedalShop = 2 };

}  // namespace pelmora
