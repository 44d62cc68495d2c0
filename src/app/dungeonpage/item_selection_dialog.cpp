#include "app/dungeonpage/item_selection_dialog.h"

#include "app/storehouse/item_row.h"
#include "dungeon/actors/player.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "engine/scroll.h"
#include "navigation/list_dialog.h"
#include "tasks/task_helper.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_item_selection_dialog.h"
#include "texts/value_texts.h"
#include "ui/content_control.h"
#include "ui/game_pad_scroll.h"
#include "ui/item_thumbnail.h"

namespace pelmora {

using Common = TermDefinition::Common;

DungeonItemSelectionContentModel::DungeonItemSelectionContentModel(ItemRef item, bool isEquipped, bool isSelected)
    : Item(std::move(item)), IsEquipped(isEquipped), IsSelected(isSelected), ItemName(Item->DisplayNameWithColor()) {
    if (Item->IsCrystal()) Description = Item->Desc();
}

int32_t DungeonItemSelectionContentModel::RowId() const {
    return Item->Id;
}

DungeonItemSelectionDialogModel::DungeonItemSelectionDialogModel(Player& player, DungeonItemSelectionDialogResult last)
    : Last(std::move(last)), IsCrystal(Last.SelectedCrystalTab), _player(player) {
    ItemCount = TermExtensions::FormatFraction(int64_t(player.Items().size()), player.ItemMaxCount());
    CrystalCount = TermExtensions::FormatFraction(int64_t(player.Crystals().size()), player.CrystalMaxCount());
    Invalidate();
}

void DungeonItemSelectionDialogModel::SetIsCrystal(bool isCrystal) {
    IsCrystal = isCrystal;
    Invalidate();
}

void DungeonItemSelectionDialogModel::SortItems() {
    _player.SortItems();
    Invalidate();
}

void DungeonItemSelectionDialogModel::Invalidate() {
    std::vector<std::shared_ptr<DungeonItemSelectionContentModel>> rows;
    for (const auto& item : IsCrystal ? _player.Crystals() : _player.Items())
        rows.push_back(std::make_shared<DungeonItemSelectionContentModel>(item, _player.IsEquipItem(*item)));
    ContentModels = std::move(rows);
}

class DungeonItemSelectionContent final : public View<DungeonItemSelectionContentModel, CommonButton> {
    Part<ContentControl> _thumbnail{this, "thumbnail"};
    Part<engine::Text> _name{this, "name"}, _description{this, "description"};
    Part<> _chosen{this, "chosen"};

    void Bind(DungeonItemSelectionContentModel& row) override {
        Show(_thumbnail, std::make_shared<ItemThumbnailContentModel>(*row.Item, row.IsEquipped));
        Show(_name, row.ItemName);
        Show(_description, row.Description);
        ShowIf(_description, !row.Description.empty());
        if (row.IsSelected) StartCoroutine(PointOutIterator(), CancelOnDestroy()).FireAndForget();
    }
    // Blinks once and stays lit.
    Routine PointOutIterator() {
        for (const float seconds : {1.f, 0.3f, 0.3f}) {
            co_await Seconds(seconds);
            _chosen->SetActive(!_chosen->ActiveSelf());
        }
    }
};
REGISTER_VIEW(DungeonItemSelectionContent, "Contents/DungeonItemSelectionContent");

class DungeonItemSelectionDialog final
    : public ListDialog<DungeonItemSelectionDialogModel, DungeonItemSelectionContentModel,
                        DungeonItemSelectionDialogResult> {
    using Result = DungeonItemSelectionDialogResult;
    Part<engine::Text> _title{this, "title"};
    Part<CommonToggle> _items{this, "items"}, _crystals{this, "crystals"};
    Part<CommonButton> _sort{this, "sort"}, _foot{this, "foot"}, _top{this, "top"}, _bottom{this, "bottom"};

    void AwakeInternal() override {
        ListDialog::AwakeInternal();
        OpeningSound = nullptr;  // the run plays the baggage's own
    }

    void Bind(DungeonItemSelectionDialogModel& model) override {
        _items->SetLabel(FormatTabLabel(Common::Item(), model.ItemCount));
        _crystals->SetLabel(FormatTabLabel(Common::Crystal(), model.CrystalCount));
        (model.IsCrystal ? _crystals : _items)->SetIsOn(true);
        Follow(model.IsCrystal, [this](bool isCrystal) {
            _title->SetText(isCrystal ? Common::MonsterCrystal() : TermDefinition::DungeonItemSelectionDialog::Title());
        });
        ShowRows(model.ContentModels);
        const auto restart = [this](auto change) {
            return [=, this] {
                change();
                SetCursor(0);
            };
        };
        OnTab(_items, restart([&model] { model.SetIsCrystal(false); }));
        OnTab(_crystals, restart([&model] { model.SetIsCrystal(true); }));
        OnClick(_sort, restart([&model] { model.SortItems(); }));
        CloseOn(_foot, {.Type = Result::ResultType::ShowFoot});
        OnClick(_top, [this] { ScrollTo(1); });
        OnClick(_bottom, [this] { ScrollTo(0); });
        RestoreAsync().FireAndForget();
    }
    // The rows must be there first.
    Task<> RestoreAsync() {
        const auto token = CancelOnDestroy();
        co_await DelayFrame(1, token);
        token.ThrowIfCancellationRequested();
        DataContextDisposables() +=
            List().ScrollView()->ValueChanged().Subscribe([this](engine::Vec2) { UpdateScrollButtons(); });
        const auto& model = *ViewModel();
        ScrollTo(model.Last.ScrollPosition);
        const auto& rows = model.ContentModels.Value();
        const auto last = std::ranges::find(rows, model.Last.SelectedItem, [](auto& row) { return row->Item; });
        if (last != rows.end()) SetCursor(size_t(last - rows.begin()));
    }
    void ScrollTo(float position) {
        List().ScrollView()->StopMovement();
        List().ScrollView()->SetVerticalNormalizedPosition(position);
        List().GetComponent<GamePadScroll>()->MoveCursorIntoView();
        UpdateScrollButtons();
    }
    void UpdateScrollButtons() {
        constexpr float kSlack = 1e-3f;  // the elastic area comes to rest a fraction short of its ends
        const auto& area = *List().ScrollView();
        const bool canScroll = area.Content->Size().y > area.ViewRect()->Size().y;
        _top->SetInteractable(canScroll && area.VerticalNormalizedPosition() < 1 - kSlack);
        _bottom->SetInteractable(canScroll && area.VerticalNormalizedPosition() > kSlack);
    }
    void OnChosen(DungeonItemSelectionContentModel& row) override {
        Close({.Type = Result::ResultType::SelectItem,
               .SelectedItem = row.Item,
               .ScrollPosition = List().ScrollView()->VerticalNormalizedPosition(),
               .SelectedCrystalTab = ViewModel()->IsCrystal});
    }
};
REGISTER_VIEW(DungeonItemSelectionDialog, "Dialogs/DungeonItemSelectionDialog");

}  // namespace pelmora
