#include "app/dungeonpage/item_operation_dialog.h"

#include <algorithm>

#include "base/format.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "masterdata/skill_type.h"
#include "navigation/dialog.h"
#include "texts/item_texts.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_item_operation_dialog.h"
#include "texts/value_texts.h"
#include "ui/content_control.h"
#include "ui/item_thumbnail.h"

namespace pelmora {

using Common = TermDefinition::Common;
using Terms = TermDefinition::DungeonItemOperationDialog;

namespace {

struct Usage {
    bool CanThrow, CanUse;
    const std::string& Label;
};
Usage UsageOf(const DungeonItemOperationDialogModel& model) {
    using enum ItemCategoryType;
    switch (model.Item->Type()) {
        case Weapon:
        case Shield:
        case Arrow:
        case Accessory:
            return {true, !model.IsPutting, model.IsEquipped ? Common::RemoveEquipment() : Common::Equipment()};
        case Gold:
            return {false, false, Common::Use()};
        case Crystal:
            return {false, true, Common::Use()};
        case Feed:
            return {true, false, Common::Use()};
        case Food:
            return {true, true, Common::Food()};
        case Potion:
            return {true, true, Common::Drink()};
        case Magic:
            return {true, true, Common::Magic()};
        case Wand:
            return {true, true, Common::Wand()};
        default:
            return {true, true, Common::Use()};
    }
}

}  // namespace

DungeonItemOperationDialogModel::DungeonItemOperationDialogModel(pelmora::Player& player, ItemRef item, bool isPutting,
                                                                 std::function<FieldItemRef()> footItem)
    : Player(player),
      Item(std::move(item)),
      IsPutting(isPutting),
      IsEquipped(player.IsEquipItem(*Item)),
      _footItem(std::move(footItem)) {}

DungeonItemOperationDialogModel::DungeonItemOperationDialogModel(DungeonItemOperationMode mode, pelmora::Player& player,
                                                                 ItemRef item)
    : DungeonItemOperationDialogModel(player, std::move(item), false, nullptr) {
    Mode = mode;
}

bool DungeonItemOperationDialogModel::IsDisplayComparisonText() const {
    return !Item->IsUnidentified() || Item->IsType(ItemCategoryType::Weapon) ||
           Item->IsType(ItemCategoryType::Shield) ||
           (Item->IsType(ItemCategoryType::Accessory) &&
            Item->IdentificationState == ItemIdentificationState::IdentifiedIndirectly);
}

std::string DungeonItemOperationDialogModel::ComparisonText() const {
    const bool isUnidentified = Item->IsUnidentified();
    const auto stored = Item->ToItem();
    std::string text = GetEffectiveText(Item->Master(), &stored,
                                        Item->TemporaryAbility ? &*Item->TemporaryAbility : nullptr, !isUnidentified);
    const auto compare = [&](const std::string& caption, const ItemRef& worn) {
        const int32_t before = worn ? std::max(0, worn->Strength() + worn->Value()) : 0;
        const int32_t after = std::max(0, Item->Strength() + (isUnidentified ? 0 : Item->Value()));
        text += TermExtensions::FormatComparisonText(caption, before, after, isUnidentified);
    };
    if (Item->IsType(ItemCategoryType::Weapon)) compare(Common::Attack(), Player.EquippedWeapon);
    if (Item->IsType(ItemCategoryType::Shield)) compare(Common::Defence(), Player.EquippedShield);
    if (text.ends_with('\n')) text.pop_back();
    return text;
}

bool DungeonItemOperationDialogModel::CanExchangeItem() const {
    const auto foot = _footItem ? _footItem() : nullptr;
    if (!foot || foot->Item->IsCrystal() != Item->IsCrystal()) return false;
    return !(Item->IsCrystal() ? Player.Crystals() : Player.Items()).empty();
}

int32_t DungeonItemOperationDialogModel::IdentifyingItemCount() const {
    return Item->IsUnidentified() ? Player.CountItem(SkillType::IdentifyItem) : 0;
}

class DungeonItemOperationDialog final : public Dialog<DungeonItemOperationDialogModel, ItemActionType> {
    Part<ContentControl> _thumbnail{this, "thumbnail"};
    Part<engine::Text> _title{this, "title"}, _description{this, "description"}, _comparison{this, "comparison"};
    Part<CommonButton> _put{this, "put"}, _throw{this, "throw"}, _use{this, "use"}, _exchange{this, "exchange"},
        _identify{this, "identify"}, _shuffle{this, "shuffle"}, _close{this, "close"};
    Part<> _more{this, "more"}, _moves{this, "moves"};

    void Bind(DungeonItemOperationDialogModel& model) override {
        const auto& item = *model.Item;
        Show(_thumbnail, std::make_shared<ItemThumbnailContentModel>(item, model.IsEquipped));
        Show(_title, item.DisplayNameWithColor());
        Show(_description, item.Desc());
        Show(_comparison, model.ComparisonText());
        ShowIf(_comparison, model.IsDisplayComparisonText() && !model.ComparisonText().empty());
        Show(_close, model.IsPutting ? Common::Close() : Common::Back());

        const bool isRedraw = model.Mode == DungeonItemOperationMode::RedrawBonusAbility;
        const bool isTarget = isRedraw || model.Mode == DungeonItemOperationMode::IncreaseUsageCountForWand;
        ShowIf(_moves, !isTarget);
        ShowIf(_use, !isTarget);
        ShowIf(_shuffle, isTarget);
        ShowIf(_more, !isTarget && (model.CanExchangeItem() || model.IdentifyingItemCount() > 0));
        Show(_shuffle, isRedraw ? Terms::RedrawBonusAbility() : Common::Decide());
        CloseOn(_shuffle, ItemActionType::Use);
        if (!isTarget) BindOperations(model);
    }

    void BindOperations(const DungeonItemOperationDialogModel& model) {
        const auto usage = UsageOf(model);
        Show(_put, model.IsPutting ? Common::PickUp() : Common::Put());
        Show(_throw, model.Item->IsArrow() ? Common::Shoot() : Common::Throw());
        Show(_use, usage.Label);
        Show(_identify, Format(Terms::Identify(), model.IdentifyingItemCount()));
        EnableIf(_throw, usage.CanThrow);
        EnableIf(_use, usage.CanUse);
        ShowIf(_exchange, model.CanExchangeItem());
        ShowIf(_identify, model.IdentifyingItemCount() > 0);

        CloseOn(_put, model.IsPutting ? ItemActionType::Take : ItemActionType::Put);
        CloseOn(_throw, ItemActionType::Throw);
        CloseOn(_use, ItemActionType::Use);
        CloseOn(_exchange, ItemActionType::Exchange);
        CloseOn(_identify, ItemActionType::Identify);
    }
};
REGISTER_VIEW(DungeonItemOperationDialog, "Dialogs/DungeonItemOperationDialog");

}  // namespace pelmora
