// Something that somebody does in a turn. The queue (ActUpdater) steps it once per tick until it is finished.
// A new act is a class with a Run of a few steps; what differs from the usual it sets in its constructor.
#pragma once
#include <optional>

#include "dungeon/fwd.h"
#include "masterdata/skill.h"
#include "savedata/player_act_record.h"
#include "savedata/player_act_type.h"
#include "tasks/routine.h"

namespace pelmora {

enum class ActUpdateResultType : int32_t;
enum class ActKind : uint8_t { Other, Move, Trap, Stay };  // each has its place in a turn

class Act {
public:
    explicit Act(CharacterBase& actor, ActKind kind = ActKind::Other) : Actor(actor), Kind(kind) {}
    virtual ~Act() = default;

    CharacterBase& Actor;
    const ActKind Kind;
    bool IsFinished = false, IsStarted = false;
    bool IsRunning() const { return IsStarted && !IsFinished; }

    int32_t ConsumptionActCount = 1;
    bool ShouldSaveInterruptionData = false;
    bool IsMoveNextFloorRequested = false;
    std::optional<SkillEscapeDungeonType> Escape;
    std::optional<ActUpdateResultType> EndResult;  // only for acts of special floors: how their end ends the run

    virtual bool IsInvalid() const { return false; }  // has become pointless before it started
    virtual Routine Run(MainSystem&) { return {}; }
    virtual Routine RunAdditional(MainSystem&) { return {}; }
    virtual void OnFinished(MainSystem&) {}
    // The command that replays this act; without an override there is none.
    virtual PlayerActRecord ToPlayerActRecord() const { return {PlayerActType::Discard, Dir::N}; }

    void UpdateAct(MainSystem& sys);
    void Terminate();  // before it started

protected:
    // One tick; true when the work is done. Only walks and stays, which all go at once, do without a routine.
    virtual bool Update(MainSystem& sys);
    virtual Routine StartRun(MainSystem& sys);

private:
    Routine _run;
};

}  // namespace pelmora
