#pragma once
#include "app/shell/program.h"

namespace pelmora::drive {

// The whole tool, for any pages.
int Drive(int count, char** arguments, ProgramOptions options = {});

}  // namespace pelmora::drive
