#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/effect_ball.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/blows.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// ── a gesture, and at its height the effect

Routine Gesture(Enemy& sender, SoundEffects sound, int frame, Routine effect, MainSystem& sys) {
    sys.Play(sound);
    sender.Play(Motion::Skill);
    co_await sender.WaitAnimation(frame);
    co_await Parallel(std::move(effect), sender.RestoreWalkAnimation());
}

// Values: the reach, the least and the greatest healing.
Routine Heal(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    const int32_t amount = Utils::RandomRange(skill.GetValue(1), skill.GetValue(2), sys.Random());
    const SkillBase cure(SkillType::CureHp, {amount}, skill.Owner);
    co_await cure.Use(target, sys);
}
Routine HealEnemy(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    const auto sound = sender.IsHealSlime() ? SoundEffects::EnemyBodyAttack : SoundEffects::EnemyHealSkill;
    return Gesture(sender, sound, 3, Heal(skill, target, sys), sys);
}

Routine SlowDown(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    const SkillBase slow(SkillType::HalfSpeed, {skill.GetValue(0)}, skill.Owner);
    co_await slow.Use(target, sys);
}
Routine PinkQueenSlime(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    return Gesture(sender, SoundEffects::PlayerWand, 12, SlowDown(skill, target, sys), sys);
}

// Values: the least and the greatest damage.
Routine Lightning(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sys.Play(SoundEffects::EffectLightning);
    co_await EffectSprite::Play(Effect::Lightning2, target.ActualPosition(), sys);
    co_await skill.DamageInternal(target, skill.DrawDamage(sys), sender, sys);
}
Routine QueensLightning(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    return Gesture(sender, SoundEffects::PlayerWand, 12, Lightning(skill, sender, target, sys), sys);
}

Routine LevelDown(const SkillBase&, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    co_await Gesture(sender, SoundEffects::EnemyDemonLevelDown, 12, EffectSprite::Play(Effect::Lower, target), sys);
    auto* player = target.AsPlayer();
    if (!player || player->LevelValue() < 2) co_return co_await LogNotWorking(sys);
    sender.ExpBonus += player->ForceLevelDown(sys.Random());
    sys.Message(RunTexts::SkillLevelDownFormat, player->Name(), player->LevelValue());
    sys.Play(SoundEffects::EffectSleep);
    co_await Seconds(0.5f);
}

// ── blows from afar

Routine CallLightning(const SkillBase& skill, Enemy& sender, CharacterBase& target, int frame, MainSystem& sys) {
    sender.Play(Motion::Attack);
    co_await sender.WaitAnimation(frame);
    sys.Play(SoundEffects::EffectLightning);
    co_await Parallel(EffectSprite::Play(Effect::Lightning, target.ActualPosition(), sys),
                      sender.RestoreWalkAnimation());
    co_await skill.DamageInternal(target, skill.DrawDamage(sys), sender, sys);
}
Routine ShamanAttack(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sys.Play(SoundEffects::EnemyAttackSwing);
    co_await CallLightning(skill, sender, target, 5, sys);
    sender.PlayWalk();
}
Routine BlockerAttack(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    const bool isInReach = sender.Loc().ChebyshevDistance(target.Loc()) <= sender.Master().SkillConditionValue;
    return isInReach ? CallLightning(skill, sender, target, 10, sys) : Routine();
}
Routine ReflectorIceAttack(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sender.Play(Motion::Attack);
    co_await sender.WaitAnimation(5);
    sys.Play(SoundEffects::EffectIceballHit);
    EffectSpriteObject ice(Effect::Ice, EffectSprite::GetEffectPosition(target), sys);
    sys.Play(SoundEffects::EffectIceballHit);
    ice.Play("play");
    co_await Parallel(ice.WaitAnimation(30), sender.PlaybackWalkIfNot());
    co_await skill.DamageInternal(target, skill.DrawDamage(sys), sender, sys);
}

const EffectBall kBreath = {kFireballFlight, SoundEffects::EnemyBabyDragonFireBreath,
                            SoundEffects::EnemyBabyDragonFireHit, Effect::Fire, 20};
// Hits the first character in its way, also another enemy.
Routine ThrowFireball(const SkillBase& skill, Enemy& sender, MainSystem& sys) {
    const auto front = FindFrontCharacter(sender.Loc(), sender.Dir, INT32_MAX, sys);
    const bool isAtTarget = front.Target && !front.Target->IsQuad();
    auto path = ProcEffectball::GetEndPositions(
        sender.Position(), isAtTarget ? front.Target->Position() : front.DestinationLoc.ToPosition(), sender.Dir);
    if (Delta(sender.Dir).Row > 0)
        path.Start.y += 0.2f * Config::ActualMapChipSize;  // it starts at the mouth, which is higher than a hand
    co_await CAction::Fly(kBreath.Picture, ClampInScreen(path.End, path.Start), path.End, sender.Dir, 0, sys);
    if (front.Target) co_await ProcEffectball::Hit(kBreath, skill, sender, *front.Target, {}, sys);
}
Routine BabyDragonFireBreath(const SkillBase& skill, Enemy& sender, CharacterBase&, MainSystem& sys) {
    sys.Play(kBreath.ThrowSound);
    sender.Play(Motion::Attack);
    co_await sender.WaitAnimation(6);
    co_await Parallel(sender.RestoreWalkAnimation(), ThrowFireball(skill, sender, sys));
}

// ── the hounds that smell bread

Routine Damage(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    co_await skill.DamageInternal(target, skill.DrawDamage(sys), sender, sys);
}
Routine BreadPursuerAttack(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sender.Play(Motion::Skill, sender.Toward(target));
    co_await WeighDown(target, 0.6f, Damage(skill, sender, target, sys), sys);
    sender.PlayWalk();
}

// Values: the status that the player loses.
StatusType DispelledStatus(const SkillBase& skill) {
    return StatusType(skill.GetValue(0));
}
Routine BreadPursuerDispelStatus(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sender.Play(Motion::Skill, sender.Toward(target));
    sys.Play(SoundEffects::EffectStatusLower);
    co_await Parallel(sender.WalkAfter(1), EffectSprite::Play(Effect::Lower, target));
    target.RemoveStatus(DispelledStatus(skill));
}
bool HasDispelledStatus(const SkillBase& skill, Enemy&, Player& player, Loc) {
    return player.IsStatus(DispelledStatus(skill));
}

// ── for itself

// Values: the attack in percent until its next blow.
Routine ChargePower(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sender.TurnAround(target);
    sender.Play(Motion::Skill);
    sys.Message(RunTexts::SkillPowerCharge, sender.Name());
    sys.Play(SoundEffects::EffectStatusRise);
    co_await EffectSprite::Play(Effect::Rise, sender);
    sys.Play(SoundEffects::EffectFire);
    sender.View().SetAuraVisible(true);
    sender.ApplyStatus(StatusType::PowerCharged, {Status::MaximumEffectiveTurns, skill.GetValue(0)});
    sender.PlayWalk();
    co_await Seconds(0.3f);
}
bool IsUncharged(const SkillBase&, Enemy& enemy, Player&, Loc) {
    return !enemy.IsStatus(StatusType::PowerCharged);
}

// ── thieves: they are off with it at once

Routine RunAway(Enemy& thief, MainSystem& sys) {
    thief.StrategyType = StrategyType::NaiveRunaway;
    return Warp(thief, sys);
}
Routine StealGold(const SkillBase&, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    const int32_t amount = std::min(300, target.Gold.Value());
    target.Gold = target.Gold - amount;
    if (const auto* gold = sys.MasterGetter().FindGoldItemMaster())
        sender.StolenItem = sys.ItemFactory.CreateWithValue(*gold, amount);
    sys.Message(RunTexts::SkillStealGold);
    return RunAway(sender, sys);
}
bool CanStealGold(const SkillBase&, Enemy& thief, Player& player, Loc) {
    return !thief.StolenItem && player.Gold > 0;
}
Routine StealItem(const SkillBase&, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    auto* player = target.AsPlayer();
    const auto item = player ? player->TakeAwayRandomStealableItem(sys.Random()) : nullptr;
    if (!item) return {};
    sys.Msg().Steal(target, *item);
    sender.StolenItem = item;
    return RunAway(sender, sys);
}
bool CanStealItem(const SkillBase&, Enemy& thief, Player& player, Loc) {
    return !thief.StolenItem && !player.CollectLosableItems().empty();
}

// ── other shapes

Routine Transformation(Enemy& raccoon, MainSystem& sys) {
    co_await raccoon.WaitAnimation(16);
    const auto id = PickUpEnemyTransformationId(
        [&](const EnemyMaster& other) {
            return other.Id == raccoon.Id() || FindEnemyPicture(other.ImageId).Trait == EnemyTrait::Ghost;
        },
        true, sys);
    if (!id) co_return co_await raccoon.RestoreWalkAnimation();
    raccoon.OnDied(DeathCauseType::System, false);
    PlaceEnemy(*id, raccoon.Loc(), raccoon.Dir, false, sys);
    sys.Play(SoundEffects::EffectTransformation);
}
Routine RaccoonTransformation(const SkillBase&, Enemy& sender, CharacterBase&, MainSystem& sys) {
    sender.Play(Motion::Skill);
    co_await sender.WaitAnimation(6);
    co_await Parallel(EffectSprite::Play(Effect::Smoke, sender), Transformation(sender, sys));
}

// Values: the enemy that two of them become.
Routine Appear(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    sys.Play(SoundEffects::EnemySlimeFusion);
    co_await Seconds(0.2f);
    sender.View().SetAlpha(0);
    target.OnDied(DeathCauseType::System, false);
    if (const auto* fused = PlaceEnemy(skill.GetValue(0), target.Loc(), target.Dir, false, sys))
        sys.Message(RunTexts::SkillSwordSlimeFusionFormat, sender.Name(), fused->Name());
    co_await Seconds(0.5f);
    sender.OnDied(DeathCauseType::System, false);
}
Routine SwordSlimeFusion(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    if (!sender.Loc().IsNeighbor(target.Loc()) || FindEnemy(target.Loc(), sys) != &target) co_return;
    sender.Play(Motion::Skill);
    sys.Play(SoundEffects::EnemyBodyAttack);
    const bool isInFront = sender.Loc().Row >= target.Loc().Row;
    const float z =
        isInFront ? CharacterUtils::GetAttackPositionZ(sender) : Depth::CalcZ(target.Loc()) - Depth::ThresholdZ;
    co_await CAction::Move(sender, 0.2f, Vec3(Vec2(target.ActualPosition()), z));
    co_await Seconds(0.23f);
    co_await Parallel(EffectSprite::Play(Effect::Smoke, target), Appear(skill, sender, target, sys));
}

Routine AttributeChange(const SkillBase&, Enemy& sender, CharacterBase&, MainSystem& sys) {
    return AttributeChangerTransformation(sender, false, sys);
}

constexpr SkillKind kEnemySkillKinds[] = {
    {.Id = SkillType::HealEnemy, .Apply = HealEnemy},
    {.Id = SkillType::PinkQueenSlime, .Apply = PinkQueenSlime},
    {.Id = SkillType::KingSlimeSkill, .Apply = QueensLightning, .DamageAttributes = SkillDamageAttribute::Thunder},
    {.Id = SkillType::MotherSlimeSkill, .Apply = QueensLightning},
    {.Id = SkillType::LevelDown, .Apply = LevelDown},
    {.Id = SkillType::ShamanAttack, .Apply = ShamanAttack, .DamageAttributes = SkillDamageAttribute::Thunder},
    {.Id = SkillType::BlockerAttack, .Apply = BlockerAttack, .DamageAttributes = SkillDamageAttribute::Thunder},
    {.Id = SkillType::BabyDragonFireBreath,
     .Apply = BabyDragonFireBreath,
     .DamageAttributes = SkillDamageAttribute::Fire},
    {.Id = SkillType::BreadPursuerLongDistanceAttack, .Apply = BreadPursuerAttack},
    {.Id = SkillType::BreadPursuerDispelStatus, .Apply = BreadPursuerDispelStatus, .IsValidApply = HasDispelledStatus},
    {.Id = SkillType::ReflectorIceAttack, .Apply = ReflectorIceAttack, .DamageAttributes = SkillDamageAttribute::Ice},
    {.Id = SkillType::ChargePower, .Apply = ChargePower, .IsValidApply = IsUncharged},
    {.Id = SkillType::StealGold, .Apply = StealGold, .IsValidApply = CanStealGold},
    {.Id = SkillType::StealItem, .Apply = StealItem, .IsValidApply = CanStealItem},
    {.Id = SkillType::RaccoonTransformation, .Apply = RaccoonTransformation},
    {.Id = SkillType::SwordSlimeFusion, .Apply = SwordSlimeFusion},
    {.Id = SkillType::AttributeChange, .Apply = AttributeChange},
    {.Id = SkillType::Mimic},  // placed as an item; the player's acts reveal it
};

}  // namespace

const std::span<const SkillKind> kEnemySkills = kEnemySkillKinds;

}  // namespace pelmora
