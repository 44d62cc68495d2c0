#include "app/shell/replay_check.h"

#include <system_error>

#include "base/format_exception.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "texts/terms/common.h"

namespace pelmora {

namespace {
bool CanBePlayed(const DungeonReplayData& replay, const MasterRepository& masters) {
    if (!replay.InterruptionData || !replay.HistoryData || replay.HistoryData->Version != kRecordVersion) return false;
    const auto& start = *replay.InterruptionData;
    ThrowIfMalformed(start);
    ReplayManager::Replaying(replay);  // throws on malformed acts
    const auto* dungeon = masters.GetDungeon(start.DungeonId);
    return dungeon && start.FloorNumber <= dungeon->FloorCount && masters.GetCharacter(start.PlayerCharacterMasterId);
}
}  // namespace

ReplayDataFileValidationResult ValidateReplayDataFile(const AdventureResult& result, const DungeonModel& dungeons) {
    using Texts = TermDefinition::Common;
    try {
        const auto replay = dungeons.DungeonReplayStorage.Read(result.ReplayDataFileNamePrefix());
        if (!replay) return {false, Texts::ReplayDataNotFoundErrorMessage()};
        if (CanBePlayed(*replay, *dungeons.Parent.Masters())) return {true, ""};
    } catch (const std::system_error&) {
        return {false, Texts::IOErrorMessage()};
    } catch (const FormatException&) {
    }
    return {false, Texts::CannotReplayDueToApplicationOldErrorMessage()};
}

}  // namespace pelmora
