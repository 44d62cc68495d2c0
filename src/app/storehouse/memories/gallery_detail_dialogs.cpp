#include "app/storehouse/memories/gallery_detail_dialogs.h"

#include "base/format.h"
#include "navigation/dialog.h"
#include "texts/term_definition.h"
#include "texts/value_texts.h"
#include "ui/images.h"

namespace pelmora {

template <class Model, class Row>
class GalleryDetailDialog : public Dialog<Model> {
protected:
    virtual void ShowRow(const Row& row) = 0;
    void Bind(Model& model) override {
        this->ShowIf(_prev, model.CanPage());
        this->ShowIf(_next, model.CanPage());
        this->OnClick(_prev, [&model] { model.AddIndex(-1); });
        this->OnClick(_next, [&model] { model.AddIndex(1); });
        this->Follow(model.Current, [this](const Row* row) { ShowRow(*row); });
    }
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};

private:
    Part<CommonButton> _prev{this, "prev"}, _next{this, "next"};
};

class ItemGalleryDetailDialog final
    : public GalleryDetailDialog<ItemGalleryDetailDialogModel, ItemGallerySelectionContentModel> {
    Part<engine::Image> _thumbnail{this, "thumbnail"};

    void ShowRow(const ItemGallerySelectionContentModel& row) override {
        Put(*_title, row.ItemMaster.Name);
        Put(*_description, row.ItemMaster.Description);
        SetItemIcon(*_thumbnail, row.ItemMaster);
    }
};
REGISTER_VIEW(ItemGalleryDetailDialog, "Dialogs/ItemGalleryDetailDialog");

class EnemyGalleryDetailDialog final
    : public GalleryDetailDialog<EnemyGalleryDetailDialogModel, EnemyGallerySelectionContentModel> {
    using Texts = TermDefinition::EnemyGalleryDetailDialog;
    Part<engine::Text> _type{this, "type"}, _killedCount{this, "killed"}, _crystalCount{this, "crystals"},
        _crystalDescription{this, "crystal-description"};

    void ShowRow(const EnemyGallerySelectionContentModel& row) override {
        const auto& enemy = row.EnemyMaster;
        const auto counted = [](const std::string& format, int32_t count) {
            return Format(format, Format("{0:N0}", count));
        };
        Put(*_title, enemy.Name);
        Put(*_description, enemy.Description);
        Put(*_type, TermExtensions::Format(enemy.Type));
        Put(*_killedCount, counted(Texts::KilledCountsFormat(), row.EnemyAchievement.KilledCount));
        if (row.IsDropCrystal()) {
            Put(*_crystalCount, counted(Texts::CrystalCountsFormat(), row.EnemyAchievement.CrystalDroppedCount));
            Put(*_crystalDescription,
                Texts::CrystalDescription() +
                    (row.IsAcquiredCrystal() ? enemy.DropCrystal->ItemMaster()->Description : "???"));
        } else {
            Put(*_crystalCount, Texts::NotDropped());
            Put(*_crystalDescription, "");
        }
    }
};
REGISTER_VIEW(EnemyGalleryDetailDialog, "Dialogs/EnemyGalleryDetailDialog");

}  // namespace pelmora
