#pragma once
#include <string>

#include "tasks/task.h"

namespace pelmora {

// Plays content/views/Movies/NAME over everything else, until its animator's state "Play" is over or the player has
// seen enough and touches or presses something. White light leads in and out.
Task<> PlayMovieAsync(std::string name, CancellationToken token);

}  // namespace pelmora
