#pragma once
#include <functional>

#include "gamemodels/child_model_base.h"

namespace pelmora {

struct Price;
struct ProductMaster;

// Products: the characters, dungeons, expeditions and medal goods that have a price of their own.
class ProductModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    bool BuyItem(const ProductMaster& master);   // false: it costs too much, or has no price
    void Purchase(const ProductMaster& master);  // without paying
    // Takes the money and gives what it is for: both, or neither.
    bool Payment(const Price* price, const std::function<void()>& deliver);
};

}  // namespace pelmora
