#pragma once
#include <cstdint>

namespace pelmora {

// The buttons of a message box.
enum class CommonDialogMode : int32_t {
    Ok = 0,
    OkCancel = 1,
    DangerCancel = 2  // as OkCancel, but agreeing destroys something, so its button is ember
};

}  // namespace pelmora
