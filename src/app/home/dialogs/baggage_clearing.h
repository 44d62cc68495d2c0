// What the dungeon confirmation and the puzzle floor selection do about a baggage that may not come along.
#pragma once
#include "tasks/task.h"

namespace pelmora {

class ItemModel;

enum class BaggageAnswer {
    Stay,  // the player declined
    Go,    // the baggage is empty now
    Sort   // the player wants to see the baggage list
};

// Asks, then moves the items to the storehouse one by one; those moved before it ran full stay there. `moved` is called
// before the outcome is told.
Task<BaggageAnswer> SendBaggageToStorehouseAsync(ItemModel& items, std::function<void()> moved = {});

// Says that there are too many items. Never Go.
Task<BaggageAnswer> OverCapacityAsync();

}  // namespace pelmora
