#include "app/shell/window_main.h"

int main() {
    return pelmora::RunInWindow();
}
