#include "dungeon/actors/player.h"

#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/view/map_view.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"

namespace pelmora {

Player::Player(MainSystem& sys, const CharacterMaster& master, pelmora::Loc loc, pelmora::Dir dir, pelmora::HpData hp)
    : CharacterBase(sys, CharacterKind::Player, loc, dir,
                    CharacterSprite::Create(CharacterType::Player, master.ImageId, *sys.Global.KinetraView)),
      _master(master),
      _maxHpUpperLimit(std::max(hp.MaxHp, sys.DungeonSettingMaster().PlayerMaxHp)),
      _maxPowerUpperLimit(std::max(master.Power, sys.DungeonSettingMaster().PlayerMaxPower)),
      _healing(hp.MaxHp, sys.DungeonSettingMaster().PlayerHpNaturalHealing, 0),
      _satietyUpdater(sys.DungeonSettingMaster().PlayerSatietyDecTurns),
      _directionGuide(std::make_unique<DirectionGuideView>(*sys.Global.KinetraView)) {
    HpData = hp;
    Power = MaxPower = std::max(1, master.Power);
    AttackBaseValue = sys.MasterGetter().PlayerExpTable().GetAttackBaseValue(1);
    PlayWalk();
    SyncCameraPosition();
}
Player::~Player() = default;

int32_t Player::Offense() const {
    const int32_t weapon = EquippedWeapon ? EquippedWeapon->Strength() + EquippedWeapon->Value() : 0;
    return std::max(0, weapon) + std::max(0, GetAbilitySumValue(AbilityType::OffenseUp).value_or(0));
}
int32_t Player::Defense() const {
    const int32_t shield = EquippedShield ? EquippedShield->Strength() + EquippedShield->Value() : 0;
    return std::max(0, shield) + std::max(0, GetAbilitySumValue(AbilityType::DefenseUp).value_or(0));
}
std::vector<int32_t> Player::GetAbilityValues(AbilityType type) const {
    std::vector<int32_t> values;
    const auto add = [&](const std::vector<Ability>& abilities) {
        for (const auto& ability : abilities)
            if (ability.Id == type) values.push_back(ability.Value);
    };
    for (const auto* item : {&EquippedWeapon, &EquippedShield, &EquippedArrow, &EquippedAccessory})
        if (*item)
            for (const int32_t value : (*item)->GetAbilityValues(type)) values.push_back(value);
    add(_master.Abilities);
    if (Headgear) add(Headgear->Abilities);
    return values;
}

bool Player::IsAlertHp() const {
    return ThresholdChecker{Sys.DungeonSettingMaster().PlayerHpAlertThreshold}.EqualOrLessThan(Hp(), MaxHp());
}
bool Player::IsAlertSatiety() const {
    return ThresholdChecker{Sys.DungeonSettingMaster().PlayerSatietyAlertThreshold}.EqualOrLessThan(Satiety(),
                                                                                                    MaxSatiety());
}
bool Player::IsVisibleGhost() const {
    return IsStatus(StatusType::Eyewash);
}
bool Player::IsReachAttack(pelmora::Dir dir) const {
    return Sys.Floor().CanAdvance(Loc(), dir, true);
}

void Player::OnTurnStart() {
    ActCount = 1;
    if (IsStatus(StatusType::DoubleSpeed))
        ActCount = 2;
    else if (const auto* slow = Statuses().TryGetStatusOne(StatusType::HalfSpeed); slow && slow->ElapsedTurns % 2 == 0)
        ActCount = 0;
}
void Player::OnTurnEnd(int32_t turnCount, bool isElapseTurn, RandomBase& random) {
    CharacterBase::OnTurnEnd(turnCount, isElapseTurn, random);
    if (!isElapseTurn) return;
    const int32_t satiety = Satiety();
    if (satiety > 0 && Hp() > 0) UpdateHp(Hp() + _healing.NextTurn());
    if (HasAbility(AbilityType::MaintainSatiety)) return;
    DecreaseSatiety(_satietyUpdater.Update(GetAbilityProductValue(AbilityType::SatietySpeedChange).value_or(1)));
    if (satiety == 0 && Satiety() == 0) DamageHp(1, {CauseType::Hunger}, SkillDamageAttribute::None, random);
}

void Player::DamageHp(int32_t damage, const DamageCause& cause, SkillDamageAttribute attributes, RandomBase& random) {
    if (IsStatus(StatusType::Invincible) && cause.Type != CauseType::Hunger) damage = 0;
    CharacterBase::DamageHp(damage, cause, attributes, random);
    if (Hp() < 1) DeathReason = cause;
}
void Player::IncreaseMaxHp(int32_t value) {
    const int32_t n = std::min(value, _maxHpUpperLimit - MaxHp());
    if (n < 1) return;
    SetHp(Hp() + n, MaxHp() + n);
    _healing.UpdateMaxHp(MaxHp());
}
void Player::HealHpAndMaxHpUp(int32_t heal, int32_t maxHpIncreasingAmount) {
    CharacterBase::HealHpAndMaxHpUp(heal, maxHpIncreasingAmount);
    _healing.UpdateMaxHp(MaxHp());  // or a resumed run would heal differently
}
void Player::IncreaseMaxPower(int32_t delta) {
    MaxPower = std::min(MaxPower + std::max(0, delta), _maxPowerUpperLimit);
}
void Player::DecreaseMaxHp(int32_t value) {
    const int32_t max = std::max(1, MaxHp() - value);
    SetHp(std::min(Hp(), max), max);
    _healing.UpdateMaxHp(max);
}
void Player::UpdateLoc(pelmora::Loc loc) {
    CharacterBase::UpdateLoc(loc);
    SyncCameraPosition();
}
void Player::RestoreStatus(const std::vector<int32_t>& data, std::optional<int32_t> doubleSpeedStep) {
    CharacterBase::RestoreStatus(data, doubleSpeedStep);
    DoubleSpeedStep = doubleSpeedStep;
}
void Player::SetupReinforcementByAbility() {
    IncreaseMaxHp(GetAbilitySumValue(AbilityType::MaxHpUp).value_or(0));
}
void Player::Revive() {
    SetHp(MaxHp(), MaxHp());
    SatietyData = pelmora::SatietyData(MaxSatiety(), MaxSatiety());
    Power = MaxPower;
}
void Player::InitializationAtRevive(bool isEnemyHouseVisited) {
    ClearPermanentStatusFlags();
    RemoveStatusAll(isEnemyHouseVisited ? int32_t(StatusType::RevealEnemy) : 0);
}
void Player::Reset() {
    const auto& setting = Sys.DungeonSettingMaster();
    SetHp(_master.InitialHp, _master.InitialHp);
    SatietyData = pelmora::SatietyData(MaxSatiety(), MaxSatiety());
    Power = MaxPower = _master.Power;
    _healing = HpNaturalHealingUpdater(MaxHp(), setting.PlayerHpNaturalHealing, 0);
    Level = 1;
    _exp = 0;
    ExpGauge = 0;
    Gold = 0;
    AttackBaseValue = Sys.MasterGetter().PlayerExpTable().GetAttackBaseValue(1);
    ResetEquipment();
    _items.clear();
    _crystals.clear();
    ItemsChanged.OnNext();
}
void Player::OnFloorMoving() {
    ClearStatus();
    SetVisible(true);
}
void Player::IncreaseContinueCount() {
    ClearSealing(SealType::Continue);
    ContinueCount++;
}

void Player::SyncCameraPosition() {
    if (auto* camera = Sys.Global.Camera.Get())
        camera->SetLocalPosition({Position().x, Position().y + Sys.Config.GetCameraOffsetY()});
}
void Player::ShowDirection(pelmora::Dir dir) {
    _directionGuide->Show(ActualPosition(), dir, Loc(), Sys.Floor());
}
void Player::HideDirection() {
    _directionGuide->Hide();
}

void Player::OnStatusAdded(StatusType type) {
    CharacterBase::OnStatusAdded(type);
    OnPlayerStatusAdded(type, Sys);
}
void Player::OnStatusRemoved(StatusType type) {
    CharacterBase::OnStatusRemoved(type);
    OnPlayerStatusRemoved(type, Sys);
}

}  // namespace pelmora
