// Soft changes of a graphic's state colour (Graphic::State). A newer fade of the same graphic replaces the older one;
// without a duration the colour is there at once.
#pragma once
#include "engine/graphic.h"

namespace pelmora::engine {

void CrossFadeColor(Graphic& graphic, Color to, float seconds);
void CrossFadeAlpha(Graphic& graphic, float alpha, float seconds);

}  // namespace pelmora::engine
