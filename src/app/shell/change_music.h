#pragma once
#include "engine/scene.h"
#include "storage/sounds.h"

namespace pelmora {

// Fades out the music that plays, then begins the other. It goes on when the view or its page ends meanwhile.
void ChangeMusic(const engine::Component& view, PlayListRef music, TimeSpan fade = TimeSpan::FromMilliseconds(800));

}  // namespace pelmora
