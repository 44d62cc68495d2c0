// A live preview of a playable character in a dialog. In a template: <CharacterPreview name="preview" zoom="1.5"/>
#pragma once
#include "tasks/routine.h"
#include "ui/turn_character.h"
#include "ui/view.h"

namespace pelmora {

class CharacterSprite;
class ItemModel;
struct CharacterMaster;
struct ItemMaster;

enum class InitialRenderCharacterState : int32_t { None = 0, Joy = 1, Die = 2, Move = 3 };

struct RenderCharacterViewModel : BindableBase {
    // Null: that piece is not worn.
    RenderCharacterViewModel(int32_t imageId, const ItemMaster* weapon, const ItemMaster* shield,
                             const ItemMaster* headgear, InitialRenderCharacterState state);
    // With what the character wears at home.
    RenderCharacterViewModel(const CharacterMaster& character, const ItemModel& items,
                             InitialRenderCharacterState state);
    void UpdateEquipment(const ItemMaster* weapon, const ItemMaster* shield, const ItemMaster* headgear);
    void UpdateEquipment(const CharacterMaster& character, const ItemModel& items);

    const int32_t CharacterImageId;
    const InitialRenderCharacterState CharacterState;
    Property<const ItemMaster*> EquippedWeapon, EquippedShield, EquippedHeadgear;
};

// Without a model it shows nobody.
class RenderCharacterView final : public View<RenderCharacterViewModel> {
public:
    RenderCharacterView();
    ~RenderCharacterView() override;
    bool TurnEnabled = false;  // dragging sideways turns the character; counts from the next model on
    CharacterSprite* Character() const { return _character.get(); }
    void HideCharacter();

protected:
    void Bind(RenderCharacterViewModel& model) override;
    void SetData(const AnyModel&) override { HideCharacter(); }
    void Step() override;
    void OnDestroyInternal() override;

private:
    Routine StateIterator(InitialRenderCharacterState state);
    Routine IdleIterator();
    Part<> _stage{this, "stage"};
    std::unique_ptr<CharacterSprite> _character;
    std::optional<TurnCharacter<CharacterSprite>> _turn;
    Routine _state;
};

}  // namespace pelmora
