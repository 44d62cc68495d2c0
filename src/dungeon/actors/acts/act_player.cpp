#include "dungeon/actors/acts/act_player.h"

#include "base/enum_members.h"
#include "drama/help_ids.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/attacks.h"
#include "dungeon/view/key_pad.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

Routine ActPlayerBase::StartRun(MainSystem& sys) {
    const int32_t level = Player.LevelValue();
    co_await Act::StartRun(sys);
    if (Player.LevelValue() > level) {
        co_await Seconds(0.5f);
        co_await Player.CelebrateLevel();
        co_await PlayHelpIf(HelpIdGetter::PlayerLevelup, sys);
    }
    co_await sys.OnCaptureEnemyIfExists();
}
void ActPlayerBase::OnFinished(MainSystem& sys) {
    sys.OnPlayerActFinished();
}

void TakeFieldItem(const FieldItemRef& item, MainSystem& sys) {
    if (!AddPlayerItem(item->Item, sys))
        return sys.Message(RunTexts::BaggageIsFull, item->Item->DisplayNameWithColor());
    sys.Msg().PickUpItem(*item->Item);
    sys.Play(item->Item->IsGold() ? SoundEffects::PlayerPickUpGold : SoundEffects::PlayerPickUpItem);
    RemoveFieldItem(item, sys);
}

bool ActPlayerAttack::IsInvalid() const {
    return _target.Hp() < 1;
}
Routine ActPlayerAttack::Run(MainSystem& sys) {
    return ProcPlayerDirectAttack::Run(Player, _target, {}, sys);
}

Routine ActPlayerMoveButShadowbind::Run(MainSystem& sys) {
    sys.Play(SoundEffects::EffectEmptyAction);
    Player.PlayWalk(_dir);
    return sys.MessageWithWait(RunTexts::PlayerMoveButShadowbind, Player.Name());
}
Routine ActPlayerTalkTo::Run(MainSystem& sys) {
    _npc.TurnAround(Player);
    _npc.PlayWalk();
    sys.Message(RunTexts::ActPlayerTalkToFormat, _npc.Name());
    return {};
}
Routine ActPlayerShowTips::Run(MainSystem& sys) {
    constexpr int32_t kHowToStrike = 4003;
    if (_tips->Master->Id == kHowToStrike) sys.KeyPad().IsAttackGuided = true;
    co_await ShowTips(_tips, sys);
    sys.Config.WalkingDuration = sys.Config.GetWalkingDuration(WalkingMode::Walking);
}

namespace {
Routine Sleeping(Player& player, MainSystem& sys) {
    sys.Message(RunTexts::ActPlayerSleepingFormat, player.Name());
    co_await Seconds(0.5f);
}
Routine Stepping(Player& player, MainSystem&) {
    player.PlayStepping(player.Dir);
    return {};
}
// The time bomb on the player explodes. The status's second value decides the HP that remain.
Routine SelfDestruct(Player& player, MainSystem& sys) {
    const SkillBase blast(SkillType::SelfDestruction, {player.Statuses().GetValue(StatusType::TimeBomb, 1, 0)},
                          {.Type = SkillOwnerType::PlayerSelfDestruction});
    player.RemoveStatus(StatusType::TimeBomb);
    co_await blast.Use(player, sys);
}

constexpr struct {
    PlayerActType record;
    Routine (*run)(Player&, MainSystem&);
    bool saves = true;
} kSimpleActs[] = {
    {PlayerActType::Swing, ProcPlayerSwing::Run, false},
    {PlayerActType::Stay, nullptr},
    {PlayerActType::Stepping, Stepping},
    {PlayerActType::Sleep, Sleeping},
    {PlayerActType::Discard, SelfDestruct},
};
static_assert(std::size(kSimpleActs) == CountMembers<SimpleAct>());

}  // namespace

ActPlayerSimple::ActPlayerSimple(pelmora::Player& player, SimpleAct what) : ActPlayerBase(player), _what(what) {
    ShouldSaveInterruptionData = kSimpleActs[int(what)].saves;
}
Routine ActPlayerSimple::Run(MainSystem& sys) {
    const auto run = kSimpleActs[int(_what)].run;
    return run ? run(Player, sys) : Routine();
}
PlayerActRecord ActPlayerSimple::ToPlayerActRecord() const {
    return Record(kSimpleActs[int(_what)].record);
}

}  // namespace pelmora
