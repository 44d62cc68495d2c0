#pragma once
#include <vector>

namespace pelmora {

class GameModel;
class MasterRepository;
class SyncDifferenceItem;
struct SyncRepository;

// The base of the game's models: access to each other, to the tables and to the player's progress.
class ChildModelBase {
public:
    explicit ChildModelBase(GameModel& parent) : Parent(parent) {}
    ChildModelBase(const ChildModelBase&) = delete;
    GameModel& Parent;

protected:
    const MasterRepository& Masters() const;
    const SyncRepository& Repository() const;
    // The one way to change the progress. It is on the disk when this returns; inside ChangeTogether, when that does.
    void Change(const std::vector<SyncDifferenceItem>& differences) const;
};

}  // namespace pelmora
