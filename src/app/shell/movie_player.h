#pragma once
#include <string>

#include "tasks/task.h"

namespace pelmora {

// Plays content/views/Movies/NAME over everything else, until its animator's state "Play" ends or the player touches or
// presses something. It begins and ends with a white fade.
Task<> PlayMovieAsync(std::string name, CancellationToken token);

}  // namespace pelmora
