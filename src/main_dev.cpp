// The developers' program: the game with the debug overlay.
#include "app/shell/window_main.h"
#include "debug/debug_overlay.h"

int main() {
    return pelmora::RunInWindow(pelmora::CreateDebugButton);
}
