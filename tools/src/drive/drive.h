#pragma once
#include "app/shell/program.h"

namespace pelmora::drive {

class Player;

// For tests that look into the game between the lines of a script. Throws what the tool would say.
void Play(Player& player, const std::string& script);

// The whole tool, for any pages.
int Drive(int count, char** arguments, ProgramOptions options = {});

}  // namespace pelmora::drive
