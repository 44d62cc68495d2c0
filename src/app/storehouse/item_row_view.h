#pragma once
#include "app/storehouse/item_row.h"
#include "ui/content_control.h"
#include "ui/view.h"

namespace pelmora {

// Shows an ItemRowModel in the parts "thumbnail", "name" and "end". Rows with more parts derive from it.
template <class Model, class Base>
class ItemRowView : public View<Model, Base> {
protected:
    void Bind(Model& row) override {
        _thumbnail->RecyclingMode = ContentControl::ContentRecyclingMode::Recycle;
        this->Show(_thumbnail, row.Thumbnail);
        this->Show(_name, row.DisplayName);
        this->Show(_price, row.PriceText);
        this->ShowIf(_price, !row.PriceText.empty());
    }

private:
    Part<ContentControl> _thumbnail{this, "thumbnail"};
    Part<engine::Text> _name{this, "name"}, _price{this, "end"};
};

}  // namespace pelmora
