#include "drama/portrait.h"

#include "base/format.h"

namespace pelmora {

std::string GetPortraitPath(const DramaActorDisplay& actor) {
    return Format("Actor/{0:D5}/{1:D3}", actor.ActorId, actor.PortraitId.value_or(1));
}

}  // namespace pelmora
