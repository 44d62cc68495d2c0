#pragma once
#include <cstdint>

namespace pelmora {

enum class ItemStorageType : int32_t { Baggage = 0, Storehouse = 1 };

}  // namespace pelmora
