#include "dungeon/skills/skill_base.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/ability_type.h"
#include "masterdata/enemy.h"
#include "masterdata/item.h"
#include "masterdata/skill_type.h"
#include "masterdata/trap.h"
#include "storage/sound_effects.h"

namespace pelmora {

CauseType SkillOwner::CauseType() const {
    using Cause = pelmora::CauseType;
    if (Type == SkillOwnerType::Trap) return Cause::Trap;
    if (Type == SkillOwnerType::PlayerSelfDestruction) return Cause::PlayerSelfDestruction;
    if (Type == SkillOwnerType::Enemy || !Item) return Cause::Enemy;
    constexpr Cause kByCategory[] = {Cause::ItemWeapon, Cause::ItemWeapon, Cause::ItemShield, Cause::ItemArrow,
                                     Cause::ItemFood,   Cause::ItemPotion, Cause::ItemMagic,  Cause::ItemWand,
                                     Cause::ItemGold,   Cause::ItemRing,   Cause::ItemCrystal};
    const auto category = std::size_t(Item->Type);
    return category < std::size(kByCategory) ? kByCategory[category] : Cause::ItemWeapon;
}
int32_t SkillOwner::SourceMasterId() const {
    return Enemy ? Enemy->Id : Item ? Item->Id : Trap ? Trap->Id : 0;
}
bool SkillOwner::IsBreadOwner() const {
    return Item && Item->Type == ItemCategoryType::Food;
}

DamageCause SkillOwner::ToDamageCause() const {
    const auto* skill = Enemy && Enemy->Skill ? &*Enemy->Skill : Item && Item->Skill ? &*Item->Skill : nullptr;
    const bool isIce = skill && skill->Id == SkillType::IceRod;
    return {CauseType(), SourceMasterId(), isIce ? CauseAttribute::DisallowEnemyBlast : CauseAttribute::None};
}

SkillBase::SkillBase(const std::optional<Skill>& skill, SkillOwner owner)
    : Owner(owner), _skill(skill.value_or(Skill())), _kind(&SkillFactory::Find(_skill.Id)) {
    if (_kind->Id != _skill.Id) _skill = {};
}
std::optional<SkillEscapeDungeonType> SkillBase::EscapeType() const {
    if (!_kind->IsEscape) return {};
    const int32_t type = GetValue(0);
    return type == 1 || type == 2 ? SkillEscapeDungeonType(type) : SkillEscapeDungeonType::AllItems;
}

Routine UseAs(SkillType id, const SkillBase& outer, CharacterBase& sender, MainSystem& sys) {
    const SkillBase skill(id, outer.Values(), outer.Owner);
    co_await skill.Use(sender, sys);
}
Routine RunSteps(std::span<const SkillUse> steps, const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    for (const auto step : steps) co_await step(skill, sender, sys);
}
Routine ApplyInRoom(SkillUse apply, const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    std::vector<Routine> all;
    for (auto* enemy : CollectEnemiesAround(sender)) all.push_back(apply(skill, *enemy, sys));
    if (all.empty()) co_return;
    co_await Parallel(std::move(all));
    co_await WaitForMessages(sys);
}

Routine SkillBase::Use(CharacterBase& sender, MainSystem& sys) const {
    return _kind->Use ? _kind->Use(*this, sender, sys) : Routine();
}
Routine SkillBase::Use(CharacterBase& sender, ItemRef target, MainSystem& sys) const {
    return _kind->UseOn ? _kind->UseOn(*this, sender, std::move(target), sys) : Routine();
}
Routine SkillBase::Hit(CharacterBase& sender, CharacterBase& target, MainSystem& sys) const {
    if (_kind->HitsLikeUse) return Use(target, sys);
    return _kind->Hit ? _kind->Hit(*this, sender, target, sys) : Routine();
}
Routine SkillBase::Apply(Enemy& sender, CharacterBase& target, MainSystem& sys) const {
    return _kind->Apply ? _kind->Apply(*this, sender, target, sys) : Routine();
}

int32_t SkillBase::DrawDamage(MainSystem& sys) const {
    return Utils::RandomRange(std::max(0, GetValue(0)), GetValue(1), sys.Random());
}
Routine SkillBase::DamageInternal(CharacterBase& target, int32_t damage, CharacterBase& sender, MainSystem& sys,
                                  bool isShowLog) const {
    const auto attributes = _kind->DamageAttributes;
    float factor = 1;
    for (const auto& [attribute, ability] : {std::pair(SkillDamageAttribute::Fire, AbilityType::FireReduction),
                                             std::pair(SkillDamageAttribute::Thunder, AbilityType::ThunderReduction),
                                             std::pair(SkillDamageAttribute::Ice, AbilityType::IceReduction)})
        if (HasFlag(attributes, attribute)) factor *= target.GetAbilityProductValue(ability).value_or(1);
    if (factor != 1) damage = std::max(0, int32_t(factor * float(damage)));
    if (!HasFlag(attributes, SkillDamageAttribute::MetalBodyDefenseBreak))
        damage = DamageCalculator::CapOnMetal(target, damage);
    if (const auto adversity = target.AdversityDamageFactor(); adversity && target.IsPlayer())
        damage = int32_t(*adversity * float(damage));
    TurnAroundTargetIfNeeded(target, sender, sys);
    if (isShowLog) sys.Msg().Damage(target, damage);
    co_await Proc::Damage(&sender, target, damage, {Owner.ToDamageCause(), attributes}, sys);
}

EnemyList CollectEnemiesAround(const CharacterBase& who) {
    const auto* room = who.Sys.Floor().FindRoom(who.Loc());
    return room ? CollectEnemyInRoom(*room, who.Sys, true) : CollectNeighborEnemies(who.Loc(), who.Sys);
}
EnemyList SortedByRow(EnemyList enemies) {
    std::ranges::stable_sort(enemies, {}, [](const Enemy* e) { return std::pair(e->Loc().Row, -e->Loc().Col); });
    return enemies;
}
void RecoverySatiety(CharacterBase& eater, int32_t value, MainSystem& sys) {
    eater.IncreaseSatiety(value);
    sys.Msg().EatFood(eater);
}
Routine WarpAway(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    return Warp(sender, sys);
}
Routine WaitForMessages(MainSystem& sys) {
    while (sys.Msg().HasNextMessage()) co_await NextFrame();
}

Routine WorkUnder(Effect effect, SoundEffects sound, int frame, CharacterBase& target, Routine work, MainSystem& sys) {
    EffectSpriteObject picture(effect, EffectSprite::GetEffectPosition(target), sys);
    picture.Play("play");
    sys.Play(sound);
    co_await picture.WaitAnimation(frame);
    co_await work;
    co_await picture.WaitAnimation();
}

namespace {
Routine FadeAway(EffectSpriteObject& effect) {
    co_await effect.WaitAnimation();
    effect.SetAlpha(0);
}
}  // namespace
Routine WeighDown(CharacterBase& target, float scale, Routine blow, MainSystem& sys) {
    EffectSpriteObject ball(Effect::GravityBall, target.ActualPosition(), sys);
    ball.SetScale(scale);
    ball.Play("play");
    sys.Play(SoundEffects::EnemyGravityAttack);
    co_await ball.WaitAnimation(50);
    co_await Parallel(std::move(blow), FadeAway(ball));
}

Routine LogNotWorking(MainSystem& sys) {
    return sys.MessageWithWait(RunTexts::Skill_NotWorking);
}

}  // namespace pelmora
