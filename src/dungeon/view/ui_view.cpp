#include "dungeon/view/ui_view.h"

#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/key_pad.h"
#include "engine/engine.h"
#include "storage/sound_effects.h"
#include "ui/common_view.h"
#include "ui/view_registry.h"

namespace pelmora {

namespace {
bool HasSomethingToEquip(const Player& player) {
    return (player.HasItem(ItemCategoryType::Weapon) && !player.EquippedWeapon) ||
           (player.HasItem(ItemCategoryType::Shield) && !player.EquippedShield) ||
           (player.HasItem(ItemCategoryType::Arrow) && !player.EquippedArrow);
}
}  // namespace

UIView::UIView(engine::SceneObject* screen) {
    if (!screen) return;
    _screen = CreateView("UI/DungeonScreen", *screen);
    _screen->SetAsFirstSibling();  // a restored run creates it while the floor transition is already shown
}
UIView::~UIView() {
    if (_screen) _screen->Destroy();
}
engine::SceneObject* UIView::MinimapFrame() const {
    return _screen ? _screen->FindDeep("map") : nullptr;
}

void UIView::Init(MainSystem& sys) {
    _sys = &sys;
    auto& player = sys.Player();
    _satiety = 0;
    _bindings.Clear();
    _bindings += player.SatietyData.Subscribe([this, &player](const auto&) {
        OnSatietyChanged(std::exchange(_satiety, player.Satiety()));
        IsSatietyAlert = player.IsAlertSatiety();
        if (!IsSatietyAlert) IsSatietyRed = false;
    });
    _bindings += player.HpData.Subscribe([this, &player](const auto&) {
        const bool isAlert = player.IsAlertHp();
        if (isAlert && !IsHpAlert) _blink = 0;
        if (isAlert != IsHpAlert || player.Hp() == 0) IsHpRed = isAlert;
        IsHpAlert = isAlert;
    });
    if (sys.Dungeon().IsTutorial() && !sys.IsReplaying()) {
        auto& isGuided = sys.KeyPad().IsItemGuided;
        // Whoever takes something off on purpose is not sent back to it.
        _bindings += player.ItemsChanged.Subscribe([&, count = player.Items().size()]() mutable {
            if (std::exchange(count, player.Items().size()) != player.Items().size())
                isGuided = HasSomethingToEquip(player);
        });
        _bindings += player.ObserveEquipmentChanged.Subscribe([&](const auto&) {
            if (!HasSomethingToEquip(player)) isGuided = false;
        });
    }
    if (!_screen) return;
    _screen->GetComponent<CommonView>()->SetDataContext(std::make_shared<DungeonScreenModel>(sys, *this));
    _screen->Engine().StartNow(*_screen);
}

void UIView::OnSatietyChanged(int32_t previous) {
    if (_satiety >= previous) return;
    if (_satiety == 0) _sys->Message(RunTexts::WarningHungry);
    if (_satiety != 20) return;
    _sys->Message(RunTexts::NoticeHungry);
    _sys->Play(SoundEffects::PlayerHungry);
}

void UIView::Update() {
    if ((!IsHpAlert && !IsSatietyAlert) || ++_blink < TicksOf(1.4f)) return;
    _blink = 0;
    const bool blinksHp = IsHpAlert && _sys->Player().Hp() > 0;
    if (blinksHp) IsHpRed = !IsHpRed;
    if (IsSatietyAlert) IsSatietyRed = blinksHp ? IsHpRed.Value() : !IsSatietyRed;  // both together
}

}  // namespace pelmora
