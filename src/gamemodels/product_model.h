#pragma once
#include <functional>

#include "gamemodels/child_model_base.h"

namespace pelmora {

struct Price;
struct ProductMaster;

// What has a price of its own: people, dungeons, errands and goods for medals.
class ProductModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    bool BuyItem(const ProductMaster& master);   // false: it costs too much, or has no price
    void Purchase(const ProductMaster& master);  // without paying
    // Takes the money and gives what it is for: both, or neither.
    bool Payment(const Price* price, const std::function<void()>& deliver);
};

}  // namespace pelmora
