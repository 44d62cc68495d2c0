#pragma once
#include <optional>

#include "tasks/task.h"

namespace pelmora {

enum class DramaCategory : int32_t;

// Plays the game's scripted scenes.
class DramaManager {
public:
    virtual ~DramaManager() = default;
    // Ends with the scene, however that ends. Fails with std::invalid_argument when there is none for this character.
    virtual Task<> Play(DramaCategory category, int32_t id, std::optional<int32_t> characterMasterId,
                        CancellationToken token) = 0;
};

}  // namespace pelmora
