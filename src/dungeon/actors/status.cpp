#include "dungeon/actors/status.h"

#include "masterdata/status_type.h"
#include "texts/terms/dungeon_page.h"

namespace pelmora {

namespace {

using StatusTexts = TermDefinition::DungeonPage;

struct StatusKind {
    StatusType type;
    Term term;
    StatusType replaces1 = StatusType::None, replaces2 = StatusType::None;
};

constexpr StatusKind kKinds[] = {
    {StatusType::LightSleep, StatusTexts::StatusType_DeepSleep, StatusType::DeepSleep, StatusType::Sleep},
    {StatusType::DeepSleep, StatusTexts::StatusType_DeepSleep, StatusType::LightSleep, StatusType::Sleep},
    {StatusType::Sleep, StatusTexts::StatusType_DeepSleep, StatusType::LightSleep, StatusType::DeepSleep},
    {StatusType::Blindness, StatusTexts::StatusType_Blindness, StatusType::Eyewash},
    {StatusType::Eyewash, StatusTexts::StatusType_Eyewash, StatusType::Blindness},
    {StatusType::Confusion, StatusTexts::StatusType_Confusion},
    {StatusType::OffenseUp, StatusTexts::StatusType_OffenseUp},
    {StatusType::DefenseUp, StatusTexts::StatusType_DefenseUp},
    {StatusType::DoubleSpeed, StatusTexts::StatusType_DoubleSpeed, StatusType::HalfSpeed},
    {StatusType::HalfSpeed, StatusTexts::StatusType_HalfSpeed, StatusType::DoubleSpeed},
    {StatusType::Seal, StatusTexts::StatusType_Seal},
    {StatusType::Invincible, StatusTexts::StatusType_Invincible},
    {StatusType::PersistentPoison, StatusTexts::StatusType_PersistentPoison},
    {StatusType::Stealth, StatusTexts::StatusType_Stealth},
    {StatusType::Shadowbind, StatusTexts::StatusType_Shadowbind},
    {StatusType::DirectAttackReflection, StatusTexts::StatusType_DirectAttackReflection},
    {StatusType::Awakening, StatusTexts::StatusType_Awakening},
    {StatusType::TimeBomb, StatusTexts::StatusType_TimeBomb},
    {StatusType::Adversity, StatusTexts::StatusType_Adversity},
    {StatusType::EnemyCaptureSuccessRateUp, StatusTexts::StatusType_EnemyCaptureSuccessRateUp},
    {StatusType::EnemyCaptureSuccessPromise, StatusTexts::StatusType_EnemyCaptureSuccessRateUp},
};

const StatusKind* FindKind(StatusType type) {
    const auto* found = std::find_if(std::begin(kKinds), std::end(kKinds), [&](auto& k) { return k.type == type; });
    return found == std::end(kKinds) ? nullptr : found;
}

bool IsRenewable(StatusType type) {
    return type == StatusType::OffenseUp || type == StatusType::DefenseUp || type == StatusType::Awakening;
}

}  // namespace

Term GetDisplayTerm(StatusType type) {
    const auto* kind = FindKind(type);
    return kind ? kind->term : nullptr;
}

bool StatusOne::IsExpired() const {
    return Type != StatusType::EnemyAttributeChangeCountdown && RemainingTurns() < 1;
}

const StatusOne* Status::TryGetStatusOne(StatusType type) const {
    if (!Contains(type)) return nullptr;
    return &*std::ranges::find(_all, type, &StatusOne::Type);
}
int32_t Status::GetValue(StatusType type, int index, int32_t otherwise) const {
    const auto* one = TryGetStatusOne(type);
    return one ? one->SafeGetValue(index, otherwise) : otherwise;
}
int32_t Status::ItemDropProbabilityBonus() const {
    return GetValue(StatusType::ItemDropProbabilityBonus, 1, 0);
}
int32_t Status::ExpBonus() const {
    return GetValue(StatusType::ExpBonus, 1, 0);
}
AwakeningStatusBonus Status::AwakeningStatusBonus() const {
    return {GetValue(StatusType::Awakening, 1, 0), GetValue(StatusType::Awakening, 2, 0)};
}
float Status::PowerChargedBonus() const {
    return float(GetValue(StatusType::PowerCharged, 1, 100)) / 100;
}

bool Status::Apply(StatusType type, StatusParams params) {
    if (type == StatusType::None || params.empty() || params[0] < 1) return false;
    if (Contains(type)) {
        if (!IsRenewable(type)) return false;
        *std::ranges::find(_all, type, &StatusOne::Type) = {type, std::move(params)};
        return true;
    }
    if (const auto* kind = FindKind(type)) {
        Remove(kind->replaces1);
        Remove(kind->replaces2);
    }
    if (Contains(type)) return true;  // removing Blindness has applied it again
    if (type == StatusType::Eyewash) _permanentFlags |= int32_t(type);
    _all.push_back({type, std::move(params)});
    _flags |= int32_t(type);
    _added.OnNext(type);
    return true;
}

bool Status::CanOverwrite(StatusType type, const StatusParams& params) const {
    if (type == StatusType::Awakening) return true;
    return IsRenewable(type) && GetValue(type, 0, 0) < (params.empty() ? 0 : params[0]);
}

bool Status::Remove(StatusType type) {
    if (!Contains(type)) return false;
    std::erase_if(_all, [&](const StatusOne& one) { return one.Type == type; });
    _flags &= ~int32_t(type);
    _removed.OnNext(type);
    if (type == StatusType::Blindness && _permanentFlags & int32_t(StatusType::Eyewash))
        Apply(StatusType::Eyewash, {MaximumEffectiveTurns});
    return true;
}
void Status::RemoveAll(int32_t exceptFlags) {
    for (const auto all = _all; const auto& one : all)
        if (!(exceptFlags & int32_t(one.Type))) Remove(one.Type);
}
void Status::Clear() {
    ClearPermanentFlags();
    RemoveAll();
}

void Status::ElapseTurn() {
    for (auto& one : _all) one.ElapsedTurns++;
    for (;;) {
        const auto expired = std::find_if(_all.begin(), _all.end(), [](auto& one) { return one.IsExpired(); });
        if (expired == _all.end()) return;
        Remove(expired->Type);
    }
}

std::optional<int32_t> Status::CalcPoisonDamage(int32_t maxHp) const {
    const auto* poison = TryGetStatusOne(StatusType::PersistentPoison);
    if (!poison) return {};
    const int32_t interval = poison->SafeGetValue(1, 0);
    if (interval < 1 || poison->ElapsedTurns < 1 || (poison->ElapsedTurns + 1) % interval) return {};
    const auto share = int32_t(float(maxHp * poison->SafeGetValue(2, 0)) / 100);
    const int32_t damage = std::max(share, poison->SafeGetValue(3, 1));
    return damage > 0 ? std::optional(damage) : std::nullopt;
}
std::optional<int32_t> Status::DirectAttackReflectionValue() const {
    const int32_t value = GetValue(StatusType::DirectAttackReflection, 1, 0);
    return value > 0 ? std::optional(value) : std::nullopt;
}

const std::vector<StatusType>& Status::GetNegativeStatusTypes() {
    static const std::vector all = {StatusType::Blindness, StatusType::Confusion,        StatusType::HalfSpeed,
                                    StatusType::Seal,      StatusType::PersistentPoison, StatusType::LightSleep,
                                    StatusType::Sleep,     StatusType::DeepSleep,        StatusType::TimeBomb,
                                    StatusType::Awakening, StatusType::Shadowbind};
    return all;
}
const std::vector<StatusType>& Status::PositivesInBuffDeactivation() {
    static const std::vector all = {StatusType::OffenseUp, StatusType::DefenseUp, StatusType::Invincible,
                                    StatusType::DoubleSpeed};
    return all;
}

// The permanent flags, then of each status: how many numbers follow, its type, its elapsed turns, its parameters.
std::vector<int32_t> Status::ToInterruptionData() const {
    std::vector data = {_permanentFlags};
    for (const auto& one : _all) {
        data.push_back(int32_t(one.Params.size()) + 2);
        data.push_back(int32_t(one.Type));
        data.push_back(one.ElapsedTurns);
        data.insert(data.end(), one.Params.begin(), one.Params.end());
    }
    return data;
}
void Status::Restore(const std::vector<int32_t>& data) {
    if (data.empty()) return;
    _permanentFlags = data[0];
    for (auto& [type, elapsedTurns, params] : ParseStoredStatuses(data)) {
        if (Contains(type)) continue;
        _all.push_back({type, std::move(params), elapsedTurns});
        _flags |= int32_t(type);
        _added.OnNext(type);
    }
}

}  // namespace pelmora
