#pragma once
#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

#include "tasks/events.h"
#include "texts/term_definition.h"

namespace pelmora {

enum class StatusType : int32_t;  // masterdata/status_type.h

Term GetDisplayTerm(StatusType type);  // null for statuses that the log does not name

// Turns first; what the others mean is up to the status.
using StatusParams = std::vector<int32_t>;

struct StatusOne {
    StatusType Type{};
    StatusParams Params;
    int32_t ElapsedTurns = 0;
    int32_t SafeGetValue(int index, int32_t otherwise) const {
        return std::size_t(index) < Params.size() ? Params[std::size_t(index)] : otherwise;
    }
    int32_t RemainingTurns() const { return std::max(0, SafeGetValue(0, 0) - ElapsedTurns); }
    bool IsExpired() const;
};

struct AwakeningStatusBonus {
    int32_t Atk = 0, Def = 0;
};

// The statuses of one character.
class Status {
public:
    static constexpr int32_t MaximumEffectiveTurns = 65535;  // of what is meant to last

    // Replacing a status by the same one notifies neither.
    const Subject<StatusType>& ObserveAdd() const { return _added; }
    const Subject<StatusType>& ObserveRemove() const { return _removed; }

    bool Contains(StatusType type) const { return (_flags & int32_t(type)) != 0; }
    const StatusOne* TryGetStatusOne(StatusType type) const;
    bool Apply(StatusType type, StatusParams params);
    bool CanOverwrite(StatusType type, const StatusParams& params) const;  // only of an active one
    bool Remove(StatusType type);
    void RemoveAll(int32_t exceptFlags = 0);
    void ClearPermanentFlags() { _permanentFlags = 0; }
    void Clear();
    void ElapseTurn();
    std::optional<int32_t> CalcPoisonDamage(int32_t maxHp) const;
    static const std::vector<StatusType>& GetNegativeStatusTypes();
    static const std::vector<StatusType>& PositivesInBuffDeactivation();

    int32_t GetValue(StatusType type, int index, int32_t otherwise) const;  // otherwise: also when it is not active
    int32_t ItemDropProbabilityBonus() const;
    int32_t ExpBonus() const;
    pelmora::AwakeningStatusBonus AwakeningStatusBonus() const;
    float PowerChargedBonus() const;
    std::optional<int32_t> DirectAttackReflectionValue() const;

    std::vector<int32_t> ToInterruptionData() const;
    void Restore(const std::vector<int32_t>& data);

private:
    std::vector<StatusOne> _all;  // in the order in which they came
    int32_t _flags = 0;           // the types among them
    int32_t _permanentFlags = 0;
    Subject<StatusType> _added, _removed;
};

}  // namespace pelmora
