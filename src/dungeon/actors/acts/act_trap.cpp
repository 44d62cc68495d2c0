#include "dungeon/actors/acts/act_trap.h"

#include "drama/help_ids.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/effect_sprite.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"
#include "ui/view_registry.h"

namespace pelmora {

namespace {

constexpr struct {
    std::string_view ImageName;
    SoundEffects Sound;
    Effect Smoke = Effect::None;
} kShows[] = {
    {"alarm", SoundEffects::EffectAlert},
    {"spike", SoundEffects::EffectSpike},
    {"pit", SoundEffects::EffectPitfall},
    {"hunger", SoundEffects::EffectBadness, Effect::SmokeSleep},
    {"sleep", SoundEffects::EffectBadness, Effect::SmokeSleep},
    {"blindness", SoundEffects::EffectBadness, Effect::SmokeSleep},
    {"shadowbind", SoundEffects::EffectBadness, Effect::SmokeSleep},
    {"rust", SoundEffects::EffectBadness, Effect::SmokeRust},
    {"mold", SoundEffects::EffectBadness, Effect::SmokeMold},
};

Routine ShowAlarmIterator(MainSystem& sys) {
    engine::Handle<engine::SceneObject> gong;
    if (sys.Screen) gong = CreateView("UI/Alarm", *sys.Screen);
    co_await Seconds(1);
    if (gong) gong->Destroy();
}
Routine Show(const FieldTrapRef& trap, Player& player, MainSystem& sys) {
    const auto* show = std::ranges::find_if(kShows, [&](const auto& row) { return trap->Is(row.ImageName); });
    if (show == std::end(kShows)) co_return;
    sys.Play(show->Sound);
    if (trap->Is("alarm")) co_await ShowAlarmIterator(sys);
    if (trap->RestsOff()) trap->Sprite.PlayOn();
    if (show->Smoke != Effect::None) co_await EffectSprite::Play(show->Smoke, player);
}

}  // namespace

ActPlayerFireTrap::ActPlayerFireTrap(pelmora::Player& player, FieldTrapRef trap, bool fromFootCommand)
    : ActPlayerBase(player, ActKind::Trap), _trap(std::move(trap)), _fromFootCommand(fromFootCommand) {
    ConsumptionActCount = 0;
    IsMoveNextFloorRequested = _trap->Skill.Kind().IsMoveNextFloorRequested;
}
Routine ActPlayerFireTrap::Run(MainSystem& sys) {
    const bool wasVisible = _trap->Sprite.Visible();
    _trap->OnDiscovered(Player.IsBlindness());
    sys.Message(RunTexts::ActPlayerFireTrap_StepOnFormat, MessageManager::MessageTrap(*_trap));
    co_await Show(_trap, Player, sys);
    co_await _trap->Skill.Use(Player, sys);
    _isRaised = _trap->Is("spike");
    if (sys.IsFire(_trap->Master.FailureProbability)) {
        sys.Message(RunTexts::ActPlayerFireTrap_BrokenFormat, MessageManager::MessageTrap(*_trap));
        RemoveFieldTrap(_trap, sys);
        UpdateFieldTrapVisible(sys);
        _isRaised = false;
    } else if (!wasVisible && _trap->Sprite.Visible()) {
        UpdateFieldTrapVisible(sys);
    }
}
void ActPlayerFireTrap::OnFinished(MainSystem& sys) {
    ActPlayerBase::OnFinished(sys);
    _trap->LastFiredTurn = sys.Dungeon().FloorTurnCount;
    if (_isRaised)
        sys.ReserveJob([trap = _trap](int32_t floorTurn) {
            if (trap->LastFiredTurn >= floorTurn) return false;
            trap->Sprite.PlayOff();
            return true;
        });
    if (sys.State() == GameState::Act) ReserveHelpIf(GameState::Act, HelpIdGetter::TrapFired, sys);
}
PlayerActRecord ActPlayerFireTrap::ToPlayerActRecord() const {
    return Record(_fromFootCommand ? PlayerActType::FireTrapByFootCommand : PlayerActType::Discard);
}

ActPlayerMissFireTrap::ActPlayerMissFireTrap(pelmora::Player& player, FieldTrapRef trap)
    : ActPlayerBase(player, ActKind::Trap), _trap(std::move(trap)) {
    ConsumptionActCount = 0;
}
Routine ActPlayerMissFireTrap::Run(MainSystem& sys) {
    const bool wasVisible = _trap->Sprite.Visible();
    sys.Message(RunTexts::ActPlayerMissFireTrap_NotFire, MessageManager::MessageTrap(*_trap));
    _trap->OnDiscovered(Player.IsBlindness());
    if (_trap->RestsOff()) _trap->Sprite.PlayOff();
    if (!wasVisible && _trap->Sprite.Visible()) UpdateFieldTrapVisible(sys);
    co_return;
}

}  // namespace pelmora
