// Help, dramas and credits as a run plays them. A replay shows none of them.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "dungeon/fwd.h"
#include "tasks/cancellation.h"
#include "tasks/routine.h"

namespace pelmora {

enum class GameState : int32_t;
struct ExpeditionReward;

bool NeedsPlayHelp(int32_t helpMasterId, const MainSystem& sys);
Routine PlayHelpIf(int32_t helpMasterId, MainSystem& sys, std::optional<int32_t> characterMasterId = {});
void ReserveHelpIf(GameState next, int32_t helpMasterId, MainSystem& sys);
Routine PlayHelps(MainSystem& sys);                    // those that were reserved for now
Routine ShowTips(FieldTipsRef tips, MainSystem& sys);  // once

Routine PlayOpeningDrama(int32_t dramaId, MainSystem& sys);
Routine PlayEndingDrama(int32_t dramaId, MainSystem& sys);
Routine PlayBossDrama(std::optional<int32_t> dramaId, MainSystem& sys);
Task<> EndingAsync(const std::function<Routine(CancellationToken)>& sequence, CancellationToken token);
Task<> PlayCredit(CancellationToken token, MainSystem& sys);  // ends when the credits have rolled and closed themselves
Routine ShowExpeditionResultDialogIterator(std::vector<ExpeditionReward> rewards, MainSystem& sys);

}  // namespace pelmora
