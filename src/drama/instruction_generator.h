#pragma once
#include "drama/instructions.h"
#include "masterdata/drama.h"

namespace pelmora::drama {

// Compiles a libretto for a scene of this size: a procedure without a name that sets the scene up, then one for each
// section, named as the section is.
Drama ToGeneralDrama(const DramaLibretto& libretto, std::string title, int32_t width, int32_t height,
                     const GameSettingMasterDrama& setting);

}  // namespace pelmora::drama
