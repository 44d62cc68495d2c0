#include "app/dungeonpage/render_character_view.h"

#include "base/random.h"
#include "dungeon/view/character_sprite.h"
#include "dungeon/view/motion.h"
#include "gamemodels/item_model.h"
#include "masterdata/character.h"
#include "masterdata/item.h"

namespace pelmora {

RenderCharacterViewModel::RenderCharacterViewModel(int32_t imageId, const ItemMaster* weapon, const ItemMaster* shield,
                                                   const ItemMaster* headgear, InitialRenderCharacterState state)
    : CharacterImageId(imageId), CharacterState(state) {
    UpdateEquipment(weapon, shield, headgear);
}

RenderCharacterViewModel::RenderCharacterViewModel(const CharacterMaster& character, const ItemModel& items,
                                                   InitialRenderCharacterState state)
    : CharacterImageId(character.ImageId), CharacterState(state) {
    UpdateEquipment(character, items);
}

void RenderCharacterViewModel::UpdateEquipment(const ItemMaster* weapon, const ItemMaster* shield,
                                               const ItemMaster* headgear) {
    EquippedWeapon = weapon;
    EquippedShield = shield;
    EquippedHeadgear = headgear;
}

void RenderCharacterViewModel::UpdateEquipment(const CharacterMaster& character, const ItemModel& items) {
    const auto masterOf = [](const std::optional<Item>& item) { return item ? item->ItemMaster() : nullptr; };
    UpdateEquipment(masterOf(items.EquippedWeapon()), masterOf(items.EquippedShield()),
                    items.GetEquippedHeadgear(character.Id));
}

RenderCharacterView::RenderCharacterView() = default;
RenderCharacterView::~RenderCharacterView() = default;

void RenderCharacterView::Bind(RenderCharacterViewModel& model) {
    _character = CharacterSprite::Create(CharacterType::HomePlayer, model.CharacterImageId, *_stage);
    _character->UpdatePosition({});
    if (TurnEnabled) _turn.emplace(*_character, Object());
    const auto wear = [this](const Property<const ItemMaster*>& piece, void (CharacterSprite::*remove)()) {
        Follow(piece, [this, remove](const ItemMaster* item) {
            if (_character) item ? _character->Equip(*item) : (*_character.*remove)();
        });
    };
    wear(model.EquippedWeapon, &CharacterSprite::RemoveWeapon);
    wear(model.EquippedShield, &CharacterSprite::RemoveShield);
    wear(model.EquippedHeadgear, &CharacterSprite::RemoveHeadgear);
    _state = StateIterator(model.CharacterState);
    _state.Step();
}

void RenderCharacterView::HideCharacter() {
    _state = {};
    _turn.reset();
    _character.reset();
}

void RenderCharacterView::Step() {
    _state.Step();
}

void RenderCharacterView::OnDestroyInternal() {
    HideCharacter();
    View::OnDestroyInternal();
}

Routine RenderCharacterView::StateIterator(InitialRenderCharacterState state) {
    using enum InitialRenderCharacterState;
    if (state == Joy) _character->Play(Motion::Joy1, Dir::S);
    if (state == Move) co_await IdleIterator();
    if (state != Die) co_return;
    _character->Play(Motion::Die0, Dir::S);
    co_await _character->WaitAnimation();
    _character->Play(Motion::Die1, Dir::S);
}

Routine RenderCharacterView::IdleIterator() {
    constexpr int32_t eatStep = 10, sleepStep = 20;
    co_await Seconds(3);
    VisualRandom random(uint32_t(Engine().Now().Ticks));
    const auto chance = [&random](int32_t percent) { return random.Range(0, 100) < percent; };
    auto dir = Dir::S;
    int turn = chance(50) ? 1 : -1;
    for (int32_t step = 0;; step++) {
        co_await Seconds(float(1 + random.Range(0, 3)));
        if (step == sleepStep) break;
        if (step == eatStep) {
            dir = Dir::S;
            _character->Play(Motion::Eat, dir);
            co_await _character->WaitAnimation();
        } else if (chance(20)) {
            _character->Play(Motion::Attack, dir);
            co_await _character->WaitAnimation();
        } else {
            if (chance(40)) turn = -turn;
            dir = Clockwise(dir, turn);
        }
        _character->PlayWalk(dir);
    }
    _character->Play(Motion::Sleep, Dir::S);
}

}  // namespace pelmora
