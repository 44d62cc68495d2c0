#pragma once
#include <string>

namespace pelmora {

class DungeonModel;
struct AdventureResult;

struct ReplayDataFileValidationResult {
    bool Ok = false;
    std::string ErrorMessage;  // why it can't be watched
};

// Asked before a run of the past is offered to be watched.
ReplayDataFileValidationResult ValidateReplayDataFile(const AdventureResult& result, const DungeonModel& dungeons);

}  // namespace pelmora
