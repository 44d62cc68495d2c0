// The faces of those who speak.
#pragma once
#include <cstdint>
#include <string>

#include "drama/records_actor.h"

namespace pelmora {

enum class FaceType : int32_t {
    None = 0,  // the normal one, blinking
    Normal = 1,
    Smile = 2,
    Anger = 3,
    Gag = 4,
    Cry = 5,
    Surprise = 6,
    Pain = 7,
    Puzzle = 8,
    Happiness = 9
};

std::string GetPortraitPath(const DramaActorDisplay& actor);  // "Actor/00001/001", below "Drama/"

}  // namespace pelmora
