#include "app/home/ranch/favorite_monsters_dialog.h"

#include <algorithm>

#include "app/shell/current_dialog_group.h"
#include "base/format.h"
#include "gamemodels/gallery_model.h"
#include "masterdata/enemy.h"
#include "masterdata/game_setting.h"
#include "masterdata/master_repository.h"
#include "navigation/list_dialog.h"
#include "texts/colors.h"
#include "texts/terms/enemy_gallery_detail_dialog.h"
#include "texts/value_texts.h"
#include "ui/images.h"

namespace pelmora {

FavoriteMonstersDialogModel::FavoriteMonstersDialogModel(GalleryModel& gallery, const MasterRepository& masters)
    : FavoriteMaxCount(masters.GallerySettingMaster()->FavoriteMaxCount), _gallery(gallery) {
    const auto favorites = gallery.FavoriteMonsters();
    for (const auto& tamed : gallery.GetAllTamedEnemies()) {
        const auto& row = static_cast<const GalleryMasterEnemy&>(*masters.GetGallery(tamed->GalleryMasterId));
        ContentModels.push_back(
            std::make_shared<FavoriteMonstersContentModel>(row, std::ranges::count(favorites, row.Id) > 0));
    }
    UpdateFavoriteCount();
}

bool FavoriteMonstersDialogModel::Toggle(FavoriteMonstersContentModel& row) {
    if (!row.IsFavorite && FavoriteCount.Value().Top >= FavoriteMaxCount) return false;
    row.IsFavorite = !row.IsFavorite;
    UpdateFavoriteCount();
    return true;
}

void FavoriteMonstersDialogModel::Deregistration() {
    for (const auto& row : ContentModels) row->IsFavorite = false;
    UpdateFavoriteCount();
}

void FavoriteMonstersDialogModel::SaveFavoriteMonsters() const {
    _gallery.UpdateFavoriteMonsters(MarkedIds());
}

std::vector<int32_t> FavoriteMonstersDialogModel::MarkedIds() const {
    std::vector<int32_t> ids;
    for (const auto& row : ContentModels)
        if (row->IsFavorite) ids.push_back(row->GalleryMasterEnemy.Id);
    return ids;
}

void FavoriteMonstersDialogModel::UpdateFavoriteCount() {
    FavoriteCount = Fraction<int32_t>{int32_t(MarkedIds().size()), FavoriteMaxCount};
}

class FavoriteMonstersContent final : public View<FavoriteMonstersContentModel, CommonButton> {
    Part<engine::Image> _thumbnail{this, "icon"};
    Part<engine::Text> _name{this, "name"};
    Part<> _check{this, "on"};
    void Bind(FavoriteMonstersContentModel& row) override {
        const auto& enemy = *row.GalleryMasterEnemy.EnemyMasters().front();
        SetGalleryThumbnailImage(*_thumbnail, enemy.ImageId);
        Show(_name, enemy.Name);
        ShowIf(_check, row.IsFavorite);
    }
};
REGISTER_VIEW(FavoriteMonstersContent, "Contents/FavoriteMonstersContent");

class FavoriteMonstersDialog final
    : public ListDialog<FavoriteMonstersDialogModel, FavoriteMonstersContentModel, bool> {
    Part<engine::Text> _count{this, "count"};
    Part<CommonButton> _deregistration{this, "deregistration"}, _decide{this, "decide"};

    void Bind(FavoriteMonstersDialogModel& model) override {
        ShowRows(model.ContentModels);
        OnClick(_deregistration, [&model] { model.Deregistration(); });
        Follow(model.FavoriteCount, [this](Fraction<int32_t> count) {
            _count->SetText(TermExtensions::Format(count));
            _count->Tint =
                ToColor(count.Top < count.Bottom ? ColorConstants::DefaultColor : ColorConstants::NegativeColor);
            _deregistration->SetInteractable(count.Top > 0);
        });
        OnClick(_decide, [this, &model] {
            model.SaveFavoriteMonsters();
            Close(true);
        });
    }

    void OnChosen(FavoriteMonstersContentModel& row) override {
        if (ViewModel()->Toggle(row)) return;
        const auto message =
            Format(TermDefinition::EnemyGalleryDetailDialog::FavoriteLimitFormat(), ViewModel()->FavoriteMaxCount);
        pelmora::ShowAsync(GetDialogGroup(), message).FireAndForget();
    }
};
REGISTER_VIEW(FavoriteMonstersDialog, "Dialogs/FavoriteMonstersDialog");

}  // namespace pelmora
