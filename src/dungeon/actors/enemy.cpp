#include "dungeon/actors/enemy.h"

#include "dungeon/actors/acts/act_enemy_arrow.h"
#include "dungeon/actors/acts/act_player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/skills/damage_calculator.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"

namespace pelmora {

Enemy::Enemy(MainSystem& sys, const EnemyMaster& master, pelmora::Loc loc, pelmora::HpData hp,
             std::optional<int32_t> npcImageId)
    : CharacterBase(sys, npcImageId ? CharacterKind::Npc : CharacterKind::Enemy, loc, pelmora::Dir::S,
                    CharacterSprite::Create(npcImageId ? CharacterType::Npc : CharacterType::Enemy,
                                            npcImageId.value_or(master.ImageId), *sys.Global.KinetraView)),
      Skill(master.Skill, {.Type = SkillOwnerType::Enemy, .Enemy = &master}),
      StrategyType(npcImageId ? StrategyType::Npc : master.StrategyId),
      NextLoc(loc),
      _master(master),
      _picture(FindEnemyPicture(master.ImageId)) {
    HpData = hp;
    PlayWalk();
}

std::unique_ptr<Enemy> EnemyFactory::Create(MainSystem& sys, const EnemyMaster& master, pelmora::Loc loc,
                                            std::optional<int32_t> initialHp) {
    const HpData hp{std::clamp(initialHp.value_or(master.Hp), 1, std::max(1, master.Hp)), master.Hp};
    auto enemy = std::make_unique<Enemy>(sys, master, loc, hp);
    if (master.StrategyId == StrategyType::AttributeChanger)
        enemy->ApplyStatus(StatusType::EnemyAttributeChangeCountdown, {master.StrategyValue2 - 1});
    return enemy;
}
std::unique_ptr<Enemy> EnemyFactory::Create(MainSystem& sys, const EnemyInterruptionData& data, ItemRef stolenItem,
                                            const EnemyMaster& master) {
    auto enemy = std::make_unique<Enemy>(sys, master, Loc::From(data.Loc), HpData{data.Hp, data.MaxHp});
    enemy->PlayWalk(data.Dir);
    enemy->StrategyType = data.StrategyType;
    enemy->StolenItem = std::move(stolenItem);
    enemy->IsLooted = data.IsLooted;
    enemy->ExpBonus = data.ExpBonus;
    enemy->OffenseCorrection = data.OffenseCorrection;
    if (data.FollowLoc) enemy->FollowLoc = Loc::From(data.FollowLoc);
    return enemy;
}
EnemyInterruptionData Enemy::ToInterruptionData() const {
    EnemyInterruptionData data;
    data.Loc = Loc().ToInterruptionData();
    data.Dir = Dir;
    data.Hp = Hp();
    data.MaxHp = MaxHp();
    data.StatusData = Statuses().ToInterruptionData();
    data.EnemyId = Id();
    data.OffenseCorrection = OffenseCorrection;
    if (FollowLoc) data.FollowLoc = FollowLoc->ToInterruptionData();
    data.StrategyType = StrategyType;
    if (StolenItem) data.StolenItem = StolenItem->ToInterruptionData({}, false);
    data.IsLooted = IsLooted;
    data.ExpBonus = ExpBonus;
    return data;
}

int32_t Enemy::Offense() const {
    return int32_t(float(_master.Atk) * Statuses().PowerChargedBonus()) + OffenseCorrection +
           Statuses().AwakeningStatusBonus().Atk;
}
std::vector<int32_t> Enemy::GetAbilityValues(AbilityType type) const {
    std::vector<int32_t> values;
    for (const auto& ability : _master.Abilities)
        if (ability.Id == type) values.push_back(ability.Value);
    return values;
}

bool Enemy::IsOnFloor() const {
    return std::ranges::count(Sys.GetEnemies(), this) > 0;
}
bool Enemy::DirectAttackEnabled() const {
    using S = pelmora::StrategyType;
    if (StrategyType == S::NaiveRunaway) return IsStatus(StatusType::Seal);
    for (const auto refused :
         {S::Runaway, S::RunawayDoubleSpeed, S::Npc, S::Blocker, S::NormalButCannotDirectAttack, S::AttributeChanger})
        if (StrategyType == refused) return false;
    return true;
}
bool Enemy::CanInvokeSkill() const {
    return !IsStatus(StatusType::Seal) && !Skill.Kind().IsAdditional && !Skill.IsSideEffect() &&
           Skill.SkillId() != SkillType::None && Skill.SkillId() != SkillType::Mimic;
}
bool Enemy::InSight(pelmora::Loc target) const {
    return Sys.Floor().InSight(Loc(), Dir, target, 2);
}

std::vector<pelmora::Loc> Enemy::Neighbors() const {
    std::vector<pelmora::Loc> all;
    ForEachLoc(*this, [&](pelmora::Loc own) {
        for (const auto loc : own.Neighbors())
            if (!IsOccupy(loc)) all.push_back(loc);
    });
    return Distinct(all);
}
int32_t Enemy::ChebyshevDistance(pelmora::Loc loc) const {
    return (IsQuad() ? loc.NearestLoc(Loc().Quad()) : Loc()).ChebyshevDistance(loc);
}

bool Enemy::WakeUpLightSleepIf(int32_t percent, RandomBase& random) {
    if (!IsStatus(StatusType::LightSleep) || !Utils::IsFire(percent, random)) return false;
    RemoveStatus(StatusType::LightSleep);
    ActCount = 0;
    return true;
}
StatusType Enemy::GetInitialStatusType(RandomBase& random) const {
    if (StrategyType == pelmora::StrategyType::Sleep) return StatusType::Sleep;
    return Utils::IsFire(_master.InitialLightSleepProbability, random) ? StatusType::LightSleep : StatusType::None;
}
bool Enemy::IsLiveBomb() const {
    return StrategyType == StrategyType::Blast && !IsStatus(StatusType::Seal);
}

DirectDamageResult Enemy::CalcDamageResult(const CharacterBase& target, RandomBase& random) const {
    const auto& setting = Sys.DungeonSettingMaster();
    if (!HasAbility(AbilityType::EnemyNormalAttackAlwaysHit)) {
        const bool isArcher = StrategyType == pelmora::StrategyType::ArrowAttack;
        const int32_t p = isArcher ? setting.EnemyArrowHitProbability : setting.EnemyAttackHitProbability;
        const int32_t evasion = target.GetAbilitySumValue(AbilityType::EvasionUp).value_or(0);
        if (!Utils::IsFirePermyriad(p * 100 - evasion, random)) return {0, true};
    }
    if (target.IsStatus(StatusType::Invincible)) return {};
    return {DamageCalculator::CalcEnemyAttackDamage(*this, target, random)};
}
std::unique_ptr<Act> Enemy::CreateActAttack(CharacterBase& target, pelmora::Loc targetLoc, RandomBase& random) {
    const auto damage = CalcDamageResult(target, random);
    if (_master.AttackMotionId == EnemyAttackMotionType::DarkElf)
        return std::make_unique<ActEnemyShootArrowAttack>(*this, target, targetLoc, damage);
    if (FindEnemyBlow(_master.AttackMotionId).SecondHitFrame && !IsStatus(StatusType::Seal))
        return std::make_unique<ActEnemyDoubleAttack>(*this, target, targetLoc, damage,
                                                      CalcDamageResult(target, random));
    return std::make_unique<ActEnemyAttack>(*this, target, targetLoc, damage);
}

void Enemy::OnTurnStart() {
    PassiveAct = EnemyPassiveAct::None;
    ActCount = StrategyType == pelmora::StrategyType::RunawayDoubleSpeed ? 2 : 1;
    if (IsStatus(StatusType::DoubleSpeed)) {
        ActCount = 2;
    } else if (const auto* slow = Statuses().TryGetStatusOne(StatusType::HalfSpeed)) {
        if (ActCount == 2)
            ActCount = 1;
        else if (slow->ElapsedTurns % 2 == 0)
            ActCount = 0;
    }
    if (IsMetalBody() && IsStatus(StatusType::Seal)) ActCount = std::min(ActCount, 1);
}
void Enemy::OnTurnEnd(int32_t turnCount, bool isElapseTurn, RandomBase& random) {
    CharacterBase::OnTurnEnd(turnCount, isElapseTurn, random);
    NextLoc = Loc();
}
void Enemy::UpdateLoc(pelmora::Loc loc) {
    CharacterBase::UpdateLoc(loc);
    if (FollowLoc == loc) FollowLoc.reset();
    NextLoc = loc;
}

std::unique_ptr<Act> Npc::Answer(pelmora::Player& player) {
    return std::make_unique<ActPlayerTalkTo>(player, *this);
}

}  // namespace pelmora
