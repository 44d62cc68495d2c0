#pragma once
#include <memory>

#include "gamemodels/child_model_base.h"

namespace pelmora {

struct Price;
struct ProductMaster;

// What is bought once: people, dungeons, errands and single goods.
class ProductModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    bool BuyItem(const ProductMaster& master);  // false: it costs too much, or has no price
    bool Payment(const Price* price);
    void Purchase(const ProductMaster& master);  // without paying
};

}  // namespace pelmora
