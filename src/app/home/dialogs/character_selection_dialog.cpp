#include "app/home/dialogs/character_selection_dialog.h"

#include <algorithm>

#include "app/dungeonpage/render_character_view.h"
#include "app/home/dialogs/selection_results.h"
#include "app/shell/current_dialog_group.h"
#include "app/storehouse/purchase.h"
#include "base/format.h"
#include "drama/portrait.h"
#include "gamemodels/character_model.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"
#include "masterdata/master_repository.h"
#include "texts/colors.h"
#include "texts/item_texts.h"
#include "texts/terms/character_selection_dialog.h"
#include "texts/terms/common.h"
#include "texts/terms/purchase_dialog.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

CharacterSelectionDialogModel::CharacterSelectionDialogModel(const MasterRepository& masters,
                                                             const pelmora::CharacterModel& characters,
                                                             const pelmora::ItemModel& items,
                                                             std::optional<int32_t> dungeonId, int32_t baseCharacterId,
                                                             std::optional<int32_t> selectedCharacterId)
    : CharacterModel(characters), ItemModel(items) {
    const auto* dungeon = masters.GetDungeon(dungeonId);
    const auto* approved = dungeon && dungeon->ApprovedCharacterIds ? &*dungeon->ApprovedCharacterIds : nullptr;
    for (const auto& character : masters.Characters()) {
        if (approved && std::count(approved->begin(), approved->end(), character.Id) == 0) continue;
        Characters.push_back(&character);
        if (!Base || character.Id == baseCharacterId) Base = &character;
        if (character.Id == selectedCharacterId) Selected = &character;
    }
    if (!Selected.Value()) Selected = Base;
}

void CharacterSelectionDialogModel::SelectNextCharacter() {
    if (CanSelectNext()) Selected = *std::next(std::find(Characters.begin(), Characters.end(), Selected.Value()));
}
void CharacterSelectionDialogModel::SelectPrevCharacter() {
    if (CanSelectPrev()) Selected = *std::prev(std::find(Characters.begin(), Characters.end(), Selected.Value()));
}

class CharacterSelectionDialog final : public Dialog<CharacterSelectionDialogModel, CharacterSelectionResult> {
    using Texts = TermDefinition::CharacterSelectionDialog;
    Part<engine::Text> _title{this, "title"}, _description{this, "description"}, _hp{this, "hp"}, _power{this, "power"},
        _baggage{this, "baggage"}, _crystals{this, "crystals"}, _ability{this, "ability"};
    Part<PortraitView> _portrait{this, "portrait"};
    Part<RenderCharacterView> _preview{this, "preview"};
    Part<> _lock{this, "lock"};
    Part<CommonButton> _prev{this, "prev"}, _next{this, "next"}, _headgear{this, "headgear"}, _change{this, "change"},
        _unlock{this, "unlock"};

    void Bind(CharacterSelectionDialogModel& model) override {
        _preview->TurnEnabled = true;
        Follow(model.Selected, [this](const CharacterMaster* selected) {
            ShowButtons();
            selected ? ShowCharacter(*selected) : Show(_description, Texts::ThereAreNoSelectableCharacters());
        });
        DataContextDisposables() +=
            model.CharacterModel.UnlockedCharacterIds().Changed().Subscribe([this](const auto&) { ShowButtons(); });

        OnClick(_prev, [&model] { model.SelectPrevCharacter(); });
        OnClick(_next, [&model] { model.SelectNextCharacter(); });
        OnClick(_headgear, [this] { Close(CharacterSelectionResult::MedalShop(Selected().Id)); });
        OnClick(_unlock, [this] { RunFlow(UnlockAsync(Selected())); });
        OnClick(_change, [this] { Change(); });
        // The pad confirms the base character, too, although its button is unlit.
        DataContextDisposables() +=
            GetDataBagValue<GamePadController>(*this)->ButtonDown(GamePad::ButtonType::A, *_change, [this] {
                if (!_change->Interactable() && !IsSuspended() && !IsClosing()) Change();
            });
    }
    const CharacterMaster& Selected() const { return *ViewModel()->Selected.Value(); }
    void Change() { Close(CharacterSelectionResult::ChangeCharacter(Selected().Id)); }

    void ShowButtons() {
        const auto& model = *ViewModel();
        const auto* selected = model.Selected.Value();
        const bool isUnlocked = selected && model.CharacterModel.IsUnlocked(selected->Id);
        EnableIf(_prev, model.CanSelectPrev());
        EnableIf(_next, model.CanSelectNext());
        ShowIf(_headgear, isUnlocked);
        ShowIf(_change, isUnlocked);
        ShowIf(_unlock, selected && !isUnlocked);
        ShowIf(_lock, selected && !isUnlocked);
        EnableIf(_change, selected != model.Base);
        Show(_change, selected == model.Base ? Texts::Choosing() : TermDefinition::Common::Change());
    }

    void ShowCharacter(const CharacterMaster& selected) {
        const auto& model = *ViewModel();
        Show(_title, selected.Name);
        Show(_description, selected.Description);
        Show(_hp, ComparisonText(model.Base->InitialHp, selected.InitialHp));
        Show(_power, ComparisonText(model.Base->Power, selected.Power));
        Show(_baggage, ComparisonText(model.Base->ItemMaxCount, selected.ItemMaxCount));
        Show(_crystals, ComparisonText(model.Base->CrystalMaxCount, selected.CrystalMaxCount));
        const auto& abilities = selected.Abilities;
        Show(_ability, Format(Texts::AbilityFormat(), abilities.empty() ? TermDefinition::Common::None()
                                                                        : GetAbilityText(abilities.front(), true)));
        _portrait->Show("Drama/" + GetPortraitPath(selected.Actor));
        _portrait->SetFaceType(FaceType::None);
        Show(_preview,
             std::make_shared<RenderCharacterViewModel>(selected, model.ItemModel, InitialRenderCharacterState::None));
    }
    static std::string ComparisonText(int32_t base, int32_t value) {
        if (value == base) return std::to_string(value);
        const auto color = value > base ? ColorConstants::PositiveColor : ColorConstants::NegativeColor;
        return Format("{0} ({1})", value, ToRichText(Format("{0:+#;-#;}", value - base), color));
    }

    Task<> UnlockAsync(const CharacterMaster& character) {
        if (const auto* product = GetUnlockingForProductMaster(character.UnlockCondition.get()))
            co_await Purchase::BuyAsync(*this, *product,
                                        TermDefinition::PurchaseDialog::CompletedPurchaseCharacterMessageFormat());
        else
            co_await pelmora::ShowAsync(GetDialogGroup(), character.UnlockMessage);
    }
};
REGISTER_VIEW(CharacterSelectionDialog, "Dialogs/CharacterSelectionDialog");

}  // namespace pelmora
