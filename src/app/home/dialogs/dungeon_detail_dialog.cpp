#include "app/home/dialogs/dungeon_detail_dialog.h"

#include "app/dungeonpage/achievement_dialogs.h"
#include "app/home/dialogs/sealed_detail_dialog.h"
#include "app/shell/current_dialog_group.h"
#include "base/format.h"
#include "texts/terms/character_selection_dialog.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_detail_dialog.h"
#include "ui/images.h"

namespace pelmora {

class DungeonDetailDialog final : public Dialog<DungeonDetailDialogModel, bool> {
    using Texts = TermDefinition::DungeonDetailDialog;
    Part<engine::Text> _title{this, "title"}, _description{this, "description"}, _floorCount{this, "floor-count"},
        _bringingItem{this, "bringing-item"}, _clearCount{this, "clear-count"}, _playCount{this, "play-count"};
    Part<engine::Image> _type{this, "type"};
    Part<ClearIcons> _stars{this, "stars"};
    Part<> _record{this, "record"};
    Part<CommonButton> _achievement{this, "achievement"}, _sealed{this, "sealed"}, _decide{this, "decide"};

    void Bind(DungeonDetailDialogModel& model) override {
        const auto& dungeon = model.Master;
        const auto times = [](int32_t count) {
            return Format(TermDefinition::Common::CountFormat(), ToSeparateString(count));
        };
        Show(_title, dungeon.DungeonName);
        SetDungeonTypeImage(*_type, dungeon.DungeonType);
        _stars->Show(model.DungeonAchievement, model.Sealed);
        Show(_description, dungeon.Description);
        Show(_floorCount,
             Format(TermDefinition::CharacterSelectionDialog::DungeonFloorCountFormat(), dungeon.FloorCount));
        Show(_bringingItem, dungeon.CanBringItem ? Texts::CanBringItem() : Texts::CanNotBringItem());
        ShowIf(_record, !dungeon.IsPuzzle());
        Show(_clearCount, times(model.DungeonClearCount));
        Show(_playCount, times(model.DungeonTotalPlayCount));
        ShowIf(_sealed, model.Sealed.has_value());

        OnClick(_achievement, [this, &model] {
            RunFlow(pelmora::ShowAsync(GetDialogGroup(),
                                       std::make_shared<AchievementDetailDialogModel>(model.DungeonAchievement)));
        });
        OnClick(_sealed, [this, &model] {
            RunFlow(pelmora::ShowAsync(GetDialogGroup(), std::make_shared<SealedDetailDialogModel>(*model.Sealed)));
        });
        CloseOn(_decide, true);
    }
};
REGISTER_VIEW(DungeonDetailDialog, "Dialogs/DungeonDetailDialog");

}  // namespace pelmora
