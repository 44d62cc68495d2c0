#include "app/storehouse/memories/gallery_selection_dialog.h"

#include "app/shell/current_dialog_group.h"
#include "app/storehouse/memories/gallery_detail_dialogs.h"
#include "navigation/list_dialog.h"
#include "texts/terms/gallery_selection_dialog.h"
#include "texts/value_texts.h"
#include "ui/images.h"

namespace pelmora {

GallerySelectionDialogModel::GallerySelectionDialogModel(GalleryMasterType type,
                                                         const DungeonAchievementRecorder* recorder,
                                                         const GalleryModel& saved, const MasterRepository& masters)
    : GalleryType(type) {
    const auto count = [](Fraction<int32_t>& sum, bool isCollected) { sum.Top += isCollected, sum.Bottom++; };
    if (type == GalleryMasterType::Enemy) {
        Enemies = CreateEnemyGalleryRows(masters, saved, recorder);
        CrystalCount.emplace();
        for (const auto& row : Enemies) {
            count(Count, row->IsUnlocked);
            if (row->IsDropCrystal()) count(*CrystalCount, row->IsAcquiredCrystal());
        }
    } else {
        Items = CreateItemGalleryRows(masters, saved, recorder, type);
        for (const auto& row : Items) count(Count, row->IsUnlocked);
    }
}

const std::string& GetGalleryTitle(GalleryMasterType type) {
    using Texts = TermDefinition::GallerySelectionDialog;
    return type == GalleryMasterType::Enemy  ? Texts::EnemyGallery()
           : type == GalleryMasterType::Item ? Texts::ItemGallery()
                                             : Texts::EquipmentGallery();
}

// ── rows

template <class Row>
class GallerySelectionContent : public View<Row, CommonButton> {
protected:
    // After the picture is set: a locked row shows its silhouette, a hidden one a question mark.
    void ShowLock(const Row& row) {
        _thumbnail->Tint = engine::Color::Hex(row.IsUnlocked ? 0xFFFFFF : 0x000000);
        this->ShowIf(_thumbnail, !row.IsHidden);
        this->ShowIf(_unknown, row.IsHidden);
    }
    Part<engine::Image> _thumbnail{this, "thumbnail"};

private:
    Part<> _unknown{this, "unknown"};
};

class EnemyGallerySelectionContent final : public GallerySelectionContent<EnemyGallerySelectionContentModel> {
    Part<> _crystal{this, "crystal"}, _tamed{this, "tamed"};
    void Bind(EnemyGallerySelectionContentModel& row) override {
        SetGalleryThumbnailImage(*_thumbnail, row.EnemyMaster.ImageId);
        ShowLock(row);
        ShowIf(_crystal, row.IsAcquiredCrystal());
        ShowIf(_tamed, row.IsTamed());
    }
};
REGISTER_VIEW(EnemyGallerySelectionContent, "Contents/EnemyGallerySelectionContent");

class ItemGallerySelectionContent final : public GallerySelectionContent<ItemGallerySelectionContentModel> {
    Part<engine::Text> _name{this, "name"};
    void Bind(ItemGallerySelectionContentModel& row) override {
        SetItemIcon(*_thumbnail, row.ItemMaster);
        ShowLock(row);
        Show(_name, row.IsUnlocked ? row.ItemMaster.Name : "???");
    }
};
REGISTER_VIEW(ItemGallerySelectionContent, "Contents/ItemGallerySelectionContent");

// ── the dialog

class GallerySelectionDialog final : public ListDialog<GallerySelectionDialogModel, GallerySelectionContentModelBase> {
    using Texts = TermDefinition::GallerySelectionDialog;
    Part<engine::Text> _title{this, "title"}, _count{this, "count"}, _crystalCount{this, "crystal-count"};
    Part<> _crystals{this, "crystals"};

    void Bind(GallerySelectionDialogModel& model) override {
        Show(_title, GetGalleryTitle(model.GalleryType));
        Show(_count, TermExtensions::Format(model.Count));
        ShowIf(_crystals, model.CrystalCount.has_value());
        if (model.CrystalCount) Show(_crystalCount, TermExtensions::Format(*model.CrystalCount));
        model.Items.empty() ? ShowRows(model.Enemies) : ShowRows(model.Items);
    }

    void OnChosen(GallerySelectionContentModelBase& row) override { ShowGalleryDetailDialogAsync(row).FireAndForget(); }

    Task<> ShowGalleryDetailDialogAsync(GallerySelectionContentModelBase& row) {
        const auto& model = *ViewModel();
        const bool isEnemy = model.GalleryType == GalleryMasterType::Enemy;
        const auto group = GetDialogGroup();
        if (!row.IsUnlocked)
            co_await pelmora::ShowAsync(group, isEnemy ? Texts::UnacquiredEnemy() : Texts::UnacquiredItem());
        else if (isEnemy)
            co_await pelmora::ShowAsync(group,
                                        std::make_shared<EnemyGalleryDetailDialogModel>(row.Index, model.Enemies));
        else
            co_await pelmora::ShowAsync(group, std::make_shared<ItemGalleryDetailDialogModel>(row.Index, model.Items));
    }
};
REGISTER_VIEW(GallerySelectionDialog, "Dialogs/GallerySelectionDialog");

}  // namespace pelmora
