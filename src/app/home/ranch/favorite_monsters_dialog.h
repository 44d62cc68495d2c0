#pragma once
#include "base/fraction.h"
#include "tasks/bindable.h"

namespace pelmora {

class GalleryModel;
class MasterRepository;
struct GalleryMasterEnemy;

struct FavoriteMonstersContentModel : BindableBase {
    FavoriteMonstersContentModel(const pelmora::GalleryMasterEnemy& gallery, bool isFavorite)
        : GalleryMasterEnemy(gallery), IsFavorite(isFavorite) {}
    const pelmora::GalleryMasterEnemy& GalleryMasterEnemy;
    Property<bool> IsFavorite;
};

// A working copy of the favourites among all tamed monsters. The dialog answers true when it has saved them.
class FavoriteMonstersDialogModel final : public BindableBase {
public:
    FavoriteMonstersDialogModel(GalleryModel& gallery, const MasterRepository& masters);

    const int32_t FavoriteMaxCount;
    std::vector<std::shared_ptr<FavoriteMonstersContentModel>> ContentModels;
    Property<Fraction<int32_t>> FavoriteCount;  // of FavoriteMaxCount

    bool Toggle(FavoriteMonstersContentModel& row);  // false: the limit is reached, and nothing has changed
    void Deregistration();
    void SaveFavoriteMonsters() const;

private:
    std::vector<int32_t> MarkedIds() const;
    void UpdateFavoriteCount();
    GalleryModel& _gallery;
};

}  // namespace pelmora
