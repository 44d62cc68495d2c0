// A run between two sessions of the game: suspended, or ended with its result pending.
#pragma once
#include "savedata/ranking.h"
#include "savedata/replay_manager.h"
#include "savedata/run_storages.h"

namespace pelmora {

class MasterRepository;
struct DungeonMaster;

enum class ValidateResultType : int32_t { Success = 0, VersionDifference = 1, Error = 2 };

class InterruptionManager : public PackedInterruptionDataStorage {
public:
    using PackedInterruptionDataStorage::PackedInterruptionDataStorage;
    void Save(const DungeonInterruptionData& data, const ReplayManager& replay) const;
    ValidateResultType Validate() const;  // of what is stored; an I/O error is thrown
};

// Checks the values that a run would otherwise trust.
void ThrowIfMalformed(const DungeonInterruptionData& data);

// Stored beside the pending result before anything is taken in, so that taking it in can be repeated.
struct DungeonResultReceipt {
    DateTime Date;                // of the result; it names the ranking row and the replay file
    int32_t PlayCountBefore = 0;  // of the dungeon; a progress with a higher count holds the result
    FIELDS(Date, PlayCountBefore)
};

class DungeonResultManager : public DungeonResultStorage {
public:
    DungeonResultManager(std::shared_ptr<IStorage> storage, std::string_view aesKey)
        : DungeonResultStorage(storage, aesKey), _receipt(storage, aesKey, "resulting_receipt.dat") {}
    void Save(const DungeonResultData& data) const;
    void Delete() const;
    // The pending result's receipt. When it has none yet, the given one is stored.
    DungeonResultReceipt FixReceipt(const DungeonResultReceipt& fresh) const;
    ValidateResultType Validate() const;

private:
    SingleFileStorage<DungeonResultReceipt> _receipt;
};

// What a finished run means for the home.
struct DungeonResult {
    pelmora::AdventureResult AdventureResult;
    std::vector<Item> BaggageItems;  // all that is brought home; of these were worn:
    std::vector<int32_t> EquippedItemIds, CursedEquippedItemIds;
};
bool KeepsSeals(const DungeonMaster& dungeon);  // not of the tutorial and the puzzles
DungeonResult GetDungeonResult(const MasterRepository& masters, const DungeonResultData& data, DateTime now);
AdventureResult CreateAdventureResult(const MasterRepository& masters, const DungeonResultData& data, DateTime now);

}  // namespace pelmora
