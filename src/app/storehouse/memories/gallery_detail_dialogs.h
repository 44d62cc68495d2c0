// One row of a gallery at a time, with buttons to the previous and the next unlocked one.
#pragma once
#include <algorithm>

#include "app/storehouse/memories/gallery_rows.h"

namespace pelmora {

template <class Row>
class GalleryPager : public BindableBase {
public:
    using Rows = std::vector<std::shared_ptr<Row>>;
    GalleryPager(int32_t index, Rows rows) : Current(rows.at(size_t(index)).get()), _rows(std::move(rows)) {}

    Property<const Row*> Current;
    bool CanPage() const {
        return std::ranges::count_if(_rows, [](const auto& row) { return row->IsUnlocked; }) > 1;
    }
    // Step is 1 or -1. Wraps around and skips locked rows; without an unlocked row it stays where it is.
    void AddIndex(int32_t step) {
        const auto count = int32_t(_rows.size());
        for (int32_t steps = 1; steps <= count; steps++) {
            const auto& row = _rows[size_t((Current.Value()->Index + count + steps * step) % count)];
            if (row->IsUnlocked) return Current.Set(row.get());
        }
    }

private:
    Rows _rows;
};

struct EnemyGalleryDetailDialogModel : GalleryPager<EnemyGallerySelectionContentModel> {
    using GalleryPager::GalleryPager;
};
struct ItemGalleryDetailDialogModel : GalleryPager<ItemGallerySelectionContentModel> {
    using GalleryPager::GalleryPager;
};

}  // namespace pelmora
