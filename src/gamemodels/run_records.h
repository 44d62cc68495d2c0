// A run between two sessions of the game: suspended, or over but not yet taken in at home.
#pragma once
#include "savedata/ranking.h"
#include "savedata/replay_manager.h"
#include "savedata/run_storages.h"

namespace pelmora {

class MasterRepository;

enum class ValidateResultType : int32_t { Success = 0, VersionDifference = 1, Error = 2 };

class InterruptionManager : public PackedInterruptionDataStorage {
public:
    using PackedInterruptionDataStorage::PackedInterruptionDataStorage;
    void Save(const DungeonInterruptionData& data, const ReplayManager& replay) const;
    ValidateResultType Validate() const;  // of what is stored; an I/O error is thrown
};

// Of a file's values, those that a run would trust.
void ThrowIfMalformed(const DungeonInterruptionData& data);

class DungeonResultManager : public DungeonResultStorage {
public:
    using DungeonResultStorage::DungeonResultStorage;
    ValidateResultType Validate() const;
};

// What a finished run means for the home.
struct DungeonResult {
    pelmora::AdventureResult AdventureResult;
    std::vector<Item> BaggageItems;  // all that is brought home; of these were worn:
    std::vector<int32_t> EquippedItemIds, CursedEquippedItemIds;
};
// The date is now.
DungeonResult GetDungeonResult(const MasterRepository& masters, const DungeonResultData& data, DateTime now);
AdventureResult CreateAdventureResult(const MasterRepository& masters, const DungeonResultData& data, DateTime now);

}  // namespace pelmora
