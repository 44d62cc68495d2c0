#include "dungeon/actors/character_base.h"

#include <cmath>
#include <limits>

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "masterdata/ability_type.h"
#include "masterdata/status_type.h"

namespace pelmora {

CharacterBase::CharacterBase(MainSystem& sys, CharacterKind kind, pelmora::Loc loc, pelmora::Dir dir,
                             std::unique_ptr<CharacterSprite> sprite)
    : Sys(sys), Kind(kind), Dir(dir), _loc(loc), _sprite(std::move(sprite)) {
    SetPosition(loc.ToPosition());
    Disposables += _status.ObserveAdd().Subscribe([this](StatusType type) { OnStatusAdded(type); });
    Disposables += _status.ObserveRemove().Subscribe([this](StatusType type) { OnStatusRemoved(type); });
}
CharacterBase::~CharacterBase() = default;
void CharacterBase::Dispose() {
    Disposables.Clear();
    _sprite->Dispose();
}
Player* CharacterBase::AsPlayer() {
    return IsPlayer() ? static_cast<Player*>(this) : nullptr;
}
Enemy* CharacterBase::AsEnemy() {
    return IsPlayer() ? nullptr : static_cast<Enemy*>(this);
}

void CharacterBase::OnTurnEnd(int32_t, bool isElapseTurn, RandomBase&) {
    if (isElapseTurn) _status.ElapseTurn();
}
void CharacterBase::OnDied(DeathCauseType, bool) {
    SetHp(0, MaxHp());
    SetVisible(false);
}

void CharacterBase::HealHp(int32_t heal) {
    SetHp(std::clamp(Hp() + heal, 0, MaxHp()), MaxHp());
}
void CharacterBase::HealHpAndMaxHpUp(int32_t heal, int32_t maxHpIncreasingAmount) {
    const int32_t max = std::max(MaxHp(), MaxHp() + maxHpIncreasingAmount);
    SetHp(std::clamp(Hp() + heal, 0, max), max);
}
void CharacterBase::SwapHp(int32_t toHp) {
    SetHp(std::max(1, std::min(toHp, MaxHp())), MaxHp());
}
void CharacterBase::HalveHp() {
    SetHp(std::max(1, Hp() / 2), MaxHp());
}
void CharacterBase::DamageHp(int32_t damage, const DamageCause&, SkillDamageAttribute, RandomBase&) {
    SetHp(std::max(0, Hp() - damage), MaxHp());
}
bool CharacterBase::RecoverPower() {
    const bool wasLow = Power < MaxPower;
    Power = MaxPower;
    return wasLow;
}
void CharacterBase::HealPower(int32_t value) {
    Power = std::min(Power + std::max(0, value), MaxPower);
}
void CharacterBase::IncreaseMaxPower(int32_t delta) {
    MaxPower += std::max(0, delta);
}
void CharacterBase::DamagePower(int32_t value) {
    Power = std::max(1, std::min(Power - value, MaxPower));
}
void CharacterBase::IncreaseSatiety(int32_t value) {
    SatietyData = pelmora::SatietyData(Satiety() + value, MaxSatiety());
}
void CharacterBase::DecreaseSatiety(int32_t value) {
    if (value > 0) IncreaseSatiety(-value);
}
void CharacterBase::IncreaseMaxSatiety(int32_t delta) {
    SatietyData = pelmora::SatietyData(Satiety(), MaxSatiety() + delta);
}

void CharacterBase::UpdateLoc(pelmora::Loc loc) {
    _loc = loc;
    SetPosition(loc.ToPosition());
}
void CharacterBase::SetPosition(Vec3 position) {
    _position = position;
    _sprite->UpdatePosition(position);
}
bool CharacterBase::IsOccupy(pelmora::Loc loc) const {
    const pelmora::Loc d = loc - _loc;
    return IsQuad() ? unsigned(d.Row) < 2 && unsigned(d.Col) < 2 : d == pelmora::Loc::Zero;
}
bool CharacterBase::IsNeighbor(pelmora::Loc loc) const {
    bool is = false;
    ForEachLoc(*this, [&](pelmora::Loc own) { is |= own.IsNeighbor(loc); });
    return is;
}

pelmora::Dir CharacterBase::Toward(pelmora::Loc loc) const {
    return IsQuad() ? loc.NearestLoc(_loc.Quad()).Toward(loc) : _loc.Toward(loc);
}
pelmora::Dir CharacterBase::Toward(const CharacterBase& target) const {
    if (!target.IsQuad()) return Toward(target._loc);
    if (!IsQuad()) return Opposite(target.Toward(*this));
    auto dir = pelmora::Dir::S;
    int32_t best = std::numeric_limits<int32_t>::max();
    for (const auto own : _loc.Quad()) {
        const auto other = own.NearestLoc(target._loc.Quad());
        if (own.SquareDistance(other) >= best) continue;
        best = own.SquareDistance(other);
        dir = own.Toward(other);
    }
    return dir;
}

float CharacterBase::WalkingMotionSpeed() const {
    return IsStatus(StatusType::DoubleSpeed) ? 1.5f : 1;
}
bool CharacterBase::IsStatusSleepFamily() const {
    return IsStatusAny(StatusType::LightSleep, StatusType::DeepSleep, StatusType::Sleep);
}
bool CharacterBase::IsBlindness() const {
    return IsStatus(StatusType::Blindness);
}
bool CharacterBase::ApplyStatus(StatusType type, StatusParams params) {
    return _status.Apply(type, std::move(params));
}
void CharacterBase::RemoveStatusSleepFamily() {
    for (const auto type : {StatusType::LightSleep, StatusType::DeepSleep, StatusType::Sleep}) RemoveStatus(type);
}
void CharacterBase::AssignStatus(const CharacterBase& other) {
    _status.Clear();
    _status.Restore(other._status.ToInterruptionData());
}
void CharacterBase::RestoreStatus(const std::vector<int32_t>& data, std::optional<int32_t>) {
    _status.Restore(data);
}

std::optional<float> CharacterBase::AdversityDamageFactor() const {
    const auto* one = _status.TryGetStatusOne(StatusType::Adversity);
    return one ? std::optional(float(one->SafeGetValue(1, 100)) / 100) : std::nullopt;
}
std::optional<float> CharacterBase::AdversityExpFactor() const {
    const auto* one = _status.TryGetStatusOne(StatusType::Adversity);
    return one ? std::optional(float(one->SafeGetValue(2, 100)) / 100) : std::nullopt;
}
std::optional<int32_t> CharacterBase::CalcPoisonDamage() const {
    const auto damage = _status.CalcPoisonDamage(MaxHp());
    const auto factor = AdversityDamageFactor();
    return damage && factor ? int32_t(float(*damage) * *factor) : damage;
}

void CharacterBase::OnStatusAdded(StatusType type) {
    _sprite->OnStatusAdded(type);
    if (type == StatusType::LightSleep || type == StatusType::DeepSleep || type == StatusType::Sleep) {
        if (!IsPlayer()) Dir = pelmora::Dir::S;
        PlaySleep();
    } else if (type == StatusType::DoubleSpeed) {
        ActCount = 2;
        if (!IsStatusSleepFamily()) PlayWalk();
    } else if (type == StatusType::HalfSpeed) {
        ActCount = 0;
    }
}
void CharacterBase::OnStatusRemoved(StatusType type) {
    _sprite->OnStatusRemoved(type);
    if (type == StatusType::LightSleep || type == StatusType::DeepSleep || type == StatusType::Sleep) PlayWalk();
    if (type != StatusType::DoubleSpeed) return;
    if (ActCount == 2) ActCount = 1;
    if (!IsStatusSleepFamily()) PlayWalk();
}

std::optional<int32_t> CharacterBase::GetAbilitySumValue(AbilityType type) const {
    const auto values = GetAbilityValues(type);
    if (values.empty()) return {};
    int32_t sum = 0;
    for (const int32_t value : values) sum += value;
    return sum;
}
std::optional<float> CharacterBase::GetAbilityProductValue(AbilityType type) const {
    const auto values = GetAbilityValues(type);
    if (values.empty()) return {};
    float product = 1;
    for (const int32_t value : values) product *= float(value) / 100;
    return product;
}
bool CharacterBase::Guard(AbilityType type, RandomBase& random) const {
    const auto sum = GetAbilitySumValue(type);
    return sum && Utils::IsFire(*sum, random);
}
bool CharacterBase::DrawStatusAilmentGuardProbability(StatusType type, RandomBase& random) const {
    const auto guard = ToGuardAbilityType(type);
    return guard && Guard(*guard, random);
}
int32_t CharacterBase::CalcExpMagnification(int32_t exp) const {
    const float gained =
        GetAbilityProductValue(AbilityType::ExpUp).value_or(1) * AdversityExpFactor().value_or(1) * float(exp);
    const int32_t bonus = _status.ExpBonus();
    return int32_t(std::ceil(bonus < 1 ? gained : gained + gained * float(bonus) / 100));
}

}  // namespace pelmora
