#include "app/shell/replay_check.h"

#include "gamemodels/dungeon_model.h"
#include "texts/term_definition.h"

namespace pelmora {

ReplayDataFileValidationResult ValidateReplayDataFile(const AdventureResult& result, const DungeonModel& dungeons) {
    const auto replay = dungeons.DungeonReplayStorage.Read(result.ReplayDataFileNamePrefix());
    if (!replay) return {false, TermDefinition::Common::ReplayDataNotFoundErrorMessage()};
    if (!replay->HistoryData || replay->HistoryData->Version != kRecordVersion)
        return {false, TermDefinition::Common::CannotReplayDueToApplicationOldErrorMessage()};
    return {true, ""};
}

}  // namespace pelmora
