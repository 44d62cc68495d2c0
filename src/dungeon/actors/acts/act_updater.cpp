#include "dungeon/actors/acts/act_updater.h"

#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/run/main_system.h"

namespace pelmora {

void ActUpdater::Add(std::unique_ptr<Act> act, ActPriority priority) {
    auto& list = priority == ActPriority::Highest ? _highPriorityActs
                 : act->Kind == ActKind::Move     ? _moveActs
                 : act->Kind == ActKind::Trap     ? _trapActs
                 : act->Kind == ActKind::Stay     ? _enemyStayActs
                                                  : _acts;
    list.push_back(std::move(act));
}
void ActUpdater::AddRange(ActList& acts) {
    for (auto& act : acts) Add(std::move(act), ActPriority::Normal);
    acts.clear();
}
bool ActUpdater::IsStopPlayerStepping() const {
    return std::ranges::any_of(_acts, [](const auto& act) { return !act->Actor.IsPlayer(); });
}

void ActUpdater::ClearActs() {
    for (auto* list : {&_acts, &_moveActs, &_trapActs, &_enemyStayActs}) {
        std::ranges::move(*list, std::back_inserter(_done));
        list->clear();
    }
}
void ActUpdater::Clear() {
    ClearActs();
    std::ranges::move(_highPriorityActs, std::back_inserter(_done));
    _highPriorityActs.clear();
    _areSystemActsAdded = ShouldSaveInterruptionData = false;
}

namespace {
ActUpdateResultType ToResult(SkillEscapeDungeonType escape) {
    using enum ActUpdateResultType;
    return escape == SkillEscapeDungeonType::AllItems         ? EscapeDungeonWithAllItemsRequested
           : escape == SkillEscapeDungeonType::OnlyEquipments ? EscapeDungeonWithOnlyEquipmentsRequested
                                                              : EscapeDungeonWithOnlyWeaponAndShieldRequested;
}
}  // namespace

ActUpdateResultType ActUpdater::Update(Strategy& strategy, EnemyList& enemies, MainSystem& sys) {
    using Result = ActUpdateResultType;
    _done.clear();

    const auto canStart = [](const auto& act) { return !act->Actor.IsUseless() && !act->IsInvalid(); };
    for (const auto& act : _highPriorityActs)
        if (!act->IsFinished && (act->IsStarted || canStart(act))) {
            act->UpdateAct(sys);
            break;
        }
    for (const auto& act : _highPriorityActs)
        if (act->IsRunning() || (!act->IsStarted && canStart(act))) return Result::Running;
    if (sys.Player().Hp() < 1) return Result::PlayerDied;

    bool walks = false;
    for (std::size_t i = 0; i < _moveActs.size(); i++) {  // an act may add others
        auto& act = *_moveActs[i];
        if (act.IsFinished || act.Actor.IsUseless()) continue;
        act.UpdateAct(sys);
        walks |= !act.IsFinished;
    }
    if (walks) return Result::Running;
    const auto isPlayers = [](const auto& act) { return act->Actor.IsPlayer(); };
    if (sys.HelpQueue.ExistsPlayHelp() && std::ranges::any_of(_moveActs, isPlayers))
        return Result::JustFinishedPlayerMoveActAndPlayDramaRequested;

    const auto trap = std::ranges::find_if(_trapActs, [](const auto& act) { return !act->IsFinished; });
    if (trap != _trapActs.end()) {
        auto& act = **trap;
        act.UpdateAct(sys);
        if (!act.IsFinished) return Result::Running;
        return act.IsMoveNextFloorRequested ? Result::MoveNextFloorRequested : Result::JustFinishedAct;
    }

    for (const auto& act : _enemyStayActs) act->UpdateAct(sys);
    std::ranges::move(_enemyStayActs, std::back_inserter(_done));
    _enemyStayActs.clear();

    for (std::size_t i = 0; i < _acts.size(); i++) {
        auto& act = *_acts[i];
        if (!act.IsStarted && !act.IsFinished && (act.Actor.IsUseless() || act.IsInvalid())) act.Terminate();
        if (act.IsFinished) continue;  // an act that has begun is played to its end, even when its actor dies
        act.UpdateAct(sys);
        if (!act.IsFinished) return Result::Running;
        if (act.EndResult) return *act.EndResult;
        if (act.IsMoveNextFloorRequested) return Result::MoveNextFloorRequested;
        if (act.Escape) return ToResult(*act.Escape);
        return Result::JustFinishedAct;
    }

    for (const auto* list : {&_moveActs, &_trapActs, &_acts})
        for (const auto& act : *list) ShouldSaveInterruptionData |= act->IsFinished && act->ShouldSaveInterruptionData;
    ClearActs();

    auto& planned = strategy.Decide(enemies, sys.Player().Loc(), sys);
    if (!planned.empty()) {
        IsUpdatePlayerVisibility |=  // walks of two cells look after themselves
            std::ranges::any_of(planned,
                                [](auto& act) { return act->Kind == ActKind::Move && act->ConsumptionActCount == 1; });
        AddRange(planned);
        return Result::Running;
    }
    if (!sys.IsElapseTurn() || _areSystemActsAdded) return Result::Finished;
    _areSystemActsAdded = true;
    return AddSystemActs(enemies, sys) ? Result::Running : Result::Finished;
}

bool ActUpdater::WaitForRunningAct(MainSystem& sys) {
    for (const auto* list : {&_highPriorityActs, &_moveActs, &_trapActs, &_acts})
        for (const auto& act : *list)
            if (act->IsRunning()) {
                act->UpdateAct(sys);
                return true;
            }
    return false;
}

}  // namespace pelmora
