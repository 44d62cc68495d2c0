#include "app/storehouse/gift_dialogs.h"

#include <algorithm>

#include "app/storehouse/item_row.h"
#include "base/format.h"
#include "drama/portrait.h"
#include "gamemodels/item_model.h"
#include "masterdata/gift.h"
#include "masterdata/item.h"
#include "navigation/dialog.h"
#include "storage/sound_effects.h"
#include "texts/terms/home_page.h"
#include "ui/list_view.h"

namespace pelmora {

class OneTimeGiftItemDialog final : public Dialog<OneTimeGiftItemDialogModel> {
    static constexpr size_t GiftMaxDisplayCount = 4;
    Part<engine::Text> _title{this, "title"}, _message{this, "message"};
    Part<PortraitView> _portrait{this, "portrait"};
    Part<ListView> _items{this, "items"};
    Part<> _stored{this, "stored"};
    Part<CommonButton> _close{this, "close"};

    void AwakeInternal() override {
        Dialog::AwakeInternal();
        OpeningSound = GetPlayList(SoundEffects::PlayerLevelUp);
        _close->Sound = GetPlayList(SoundEffects::SystemOk);
    }
    void Bind(OneTimeGiftItemDialogModel& model) override {
        const auto& guide = model.Gift.GiftGuideInfo;
        Show(_title, model.Gift.Name);
        _portrait->Show("Drama/" + GetPortraitPath(guide.Actor));
        _portrait->SetFaceType(FaceType(guide.Actor.FacialId.value_or(0)));
        Show(_message, guide.Message);
        auto rows = CreateItemRows(model.Gift.Items);
        rows.resize(std::min(rows.size(), GiftMaxDisplayCount));
        Show(_items, rows);
        ShowIf(_stored, std::ranges::any_of(model.Gift.Items, [](const RewardItem& reward) {
                   return ItemModel::TakesPlace(reward.ItemMaster()->Type);
               }));
    }
};
REGISTER_VIEW(OneTimeGiftItemDialog, "Dialogs/OneTimeGiftItemDialog");

class GotBreadDialog final : public Dialog<GotBreadDialogModel> {
    Part<engine::Text> _message{this, "message"}, _description{this, "description"};
    Part<ContentControl> _thumbnail{this, "thumbnail"};

    void Bind(GotBreadDialogModel& model) override {
        Show(_message, Format(TermDefinition::HomePage::AcquiredBreadFormat(), model.Bread.GetDisplayName(0)));
        Show(_thumbnail, ItemRowModel(model.Bread).Thumbnail);
        Show(_description, model.Bread.Description);
    }
};
REGISTER_VIEW(GotBreadDialog, "Dialogs/GotBreadDialog");

}  // namespace pelmora
