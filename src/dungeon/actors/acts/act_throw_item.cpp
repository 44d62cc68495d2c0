#include "dungeon/actors/acts/act_item.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/skills/attacks.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/movements.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

// ── throwing

Routine ActPlayerThrowItem::Run(MainSystem& sys) {
    if (_isRefused) co_return co_await RefuseCursedEquipment(sys);
    if (Foot) RemoveFieldItem(Foot, sys);
    const auto front = FindFrontEnemy(Player.Loc(), Player.Dir, sys.DungeonSettingMaster().PlayerThrowItemRange, sys);
    const Loc landing = front.FallLoc();
    sys.Play(SoundEffects::PlayerThrow);
    Player.RemoveEquipmentIf(*Item);
    sys.Msg().ThrowItem(*Item);
    Player.Play(Motion::Throw);
    co_await Player.WaitAnimation(7);

    const auto flying = FieldItemContentModel::CreateWithDiscovered(Item, Loc::Zero, Player.IsBlindness());
    sys.FieldItems.push_back(flying);
    co_await Parallel(Fly(flying, landing), Player.RestoreWalkAnimation(16));
    flying->IsInFront = false;  // not before it lands: until then it has no cell to lie on
    if (!front.Target) {
        flying->IsChecked = true;
        DropItemToFloor(flying, landing, sys);
    } else if (Item->IsType(ItemCategoryType::Feed)) {
        co_await FeedTarget(flying, *front.Target, landing, sys);
    } else if (sys.Dungeon().IsPuzzle() || sys.IsFire(sys.DungeonSettingMaster().PlayerItemHitProbability)) {
        RemoveFieldItem(flying, sys);
        co_await HitTarget(*front.Target, sys);
    } else {
        DropItemToFloor(flying, landing, sys);
        sys.Play(SoundEffects::PlayerThrowItemMiss);
        co_await EffectAnim::PopupMiss(*front.Target);
    }
}
void ActPlayerThrowItem::OnFinished(MainSystem& sys) {
    if (!_isRefused) Player.RemoveItem(*Item);
    ActPlayerItemBase::OnFinished(sys);
}
PlayerActRecord ActPlayerThrowItem::ToPlayerActRecord() const {
    return Foot ? Record(PlayerActType::ThrowFootItem2, _isHitFeed)
                : Record(PlayerActType::ThrowOwnItem2, Item->Id, _isHitFeed);
}

Routine ActPlayerThrowItem::Fly(FieldItemRef flying, Loc landing) {
    const Loc step = Delta(Player.Dir);
    constexpr float kHand = Config::ActualMapChipSize / 3;
    const Vec3 body = Player.ActualPosition(), stand = body - Vec3(Player.Loc().ToPosition());
    const Vec3 src = body + Vec3(kHand * float(step.Col), -kHand * float(step.Row));
    const Vec3 dst = ClampInScreen(src, Vec3(landing.ToPosition()) + stand);
    flying->FlightPosition = src;
    flying->IsInFront = true;
    co_await CAction::Lerp((Vec2(dst) - Vec2(src)).Length() / Config::ItemThrowSpeed, src, dst,
                           [flying](Vec3 position) { flying->FlightPosition = position; });
}

namespace {
bool CanApplyFeedItem(const Enemy& target, const DungeonItem& feed, const MainSystem& sys) {
    using enum StatusType;
    if (!sys.Dungeon().Master.CanCaptureEnemy.value_or(false) || sys.IsTamedEnemy(target) ||
        target.HasAbility(AbilityType::NoEffectEnemyCaptureSuccessRateUp))
        return false;
    if (feed.HasSkill(SkillType::EnemyCaptureSuccessPromise)) return !target.IsStatus(EnemyCaptureSuccessPromise);
    if (feed.HasSkill(SkillType::EnemyCaptureSuccessRateUp))
        return !target.IsStatusAny(EnemyCaptureSuccessRateUp, EnemyCaptureSuccessPromise);
    return true;
}
}  // namespace

// Whether the enemy accepts the feed is recorded; a replay takes it from the record.
Routine ActPlayerThrowItem::FeedTarget(FieldItemRef flying, CharacterBase& target, Loc landing, MainSystem& sys) {
    _isHitFeed = sys.IsReplaying() ? _isHitFeedInReplay : CanApplyFeedItem(*target.AsEnemy(), *Item, sys);
    if (_isHitFeed) {
        RemoveFieldItem(flying, sys);
        co_return co_await Item->Skill().Hit(Player, target, sys);
    }
    DropItemToFloor(flying, landing, sys);
    if (target.HasAbility(AbilityType::NoEffectEnemyCaptureSuccessRateUp))
        co_return co_await Proc::EffectPopupResist(target, sys);
    sys.Play(SoundEffects::EnemyAttackMiss);
    co_await EffectAnim::PopupMiss(target);
}

Routine ActPlayerThrowItem::Damage(CharacterBase& target, int32_t damage, MainSystem& sys) {
    sys.PlaySeDamage(target, false);
    sys.Msg().Damage(target, damage);
    return Proc::Damage(&Player, target, damage, {{CauseType::PlayerItemThrowing, Item->MasterId()}}, sys);
}
Routine ActPlayerThrowItem::HitTarget(CharacterBase& target, MainSystem& sys) {
    using enum ItemCategoryType;
    if (Item->IsTypeAny(Food, Magic, Accessory)) co_return co_await Damage(target, 1, sys);
    if (Item->IsTypeAny(Weapon, Shield)) {
        if (!Item->HasSkill(SkillType::None)) co_return co_await Item->Skill().Hit(Player, target, sys);
        const int32_t damage =
            DamageCalculator::CalcEnemyEquipItemHitDamage(Player, *Item, *target.AsEnemy(), sys.Random());
        co_return co_await Damage(target, DamageCalculator::CapOnMetal(target, damage), sys);
    }
    if (Item->IsWand()) {
        sys.Play(SoundEffects::EnemyStatusSkillAttackHit);
        co_await EffectSprite::Play(Effect::HitMagic, target.ActualPosition(), sys);
    } else if (Item->IsType(Potion)) {
        sys.Play(SoundEffects::EffectHitPotion);
        co_await EffectSprite::Play(Effect::HitPotion, target.ActualPosition(), sys);
    }
    Player.ClearSealing(ToSealType(Item->Type()));
    if (Item->IsUnidentified()) RevealUnidentifiedItem(sys);
    co_await Item->Skill().Hit(Player, target, sys);
}

// ── shooting

bool ActPlayerShoot::IsHit(MainSystem& sys) const {
    return Item->HasAbility(AbilityType::SureHitArrow) ||
           sys.IsFire(sys.DungeonSettingMaster().PlayerArrowHitProbability);
}
Routine ActPlayerShoot::Hit(CharacterBase& target, MainSystem& sys) {
    const int32_t damage = DamageCalculator::CapOnMetal(
        target,
        DamageCalculator::CalcEnemyCrystalArrowDamage(Player, Item->Strength(), *target.AsEnemy(), sys.Random()));
    sys.Msg().Damage(Player, target, damage, false);
    sys.PlaySeDamage(target, false);
    return Proc::DirectDamage(Player, target, damage, false, CauseType::PlayerArrowAttack, sys);
}
Routine ActPlayerShoot::Miss(CharacterBase& target, MainSystem& sys) {
    sys.Play(SoundEffects::PlayerArrowMiss);
    return EffectAnim::PopupMiss(target);
}

Routine ActPlayerShoot::Run(MainSystem& sys) {
    if (Item->HasAbility(AbilityType::ThroughArrow)) co_return co_await ShootThrough(sys);
    const auto front = FindFrontEnemy(Player.Loc(), Player.Dir, sys.DungeonSettingMaster().PlayerArrowRange, sys);
    sys.Play(SoundEffects::PlayerShotArrow);
    co_await ProcPlayerShoot::ShootArrowAnimation(Player, front.DestinationLoc, front.Target != nullptr, Player.Dir,
                                                  Item->ImageId(), sys);
    Player.PlayWalk();
    if (front.Target && IsHit(sys)) co_return co_await Hit(*front.Target, sys);
    DropItemToFloor(Item, front.FallLoc(), sys);
    if (front.Target) co_await Miss(*front.Target, sys);
}
Routine ActPlayerShoot::ShootThrough(MainSystem& sys) {
    const auto targets = CollectFrontEnemyThroughToEdge(Player.Loc(), Player.Dir, sys);
    sys.Play(SoundEffects::PlayerShotArrow);
    co_await ProcPlayerShoot::ShootArrowAnimation(Player, Player.Loc().Forward(Player.Dir, 100), false, Player.Dir,
                                                  Item->ImageId(), sys);
    Player.PlayWalk();
    for (auto* target : targets) co_await (IsHit(sys) ? Hit(*target, sys) : Miss(*target, sys));
}

}  // namespace pelmora
