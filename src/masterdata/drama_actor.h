#pragma once
#include "base/flags.h"
#include "base/record.h"

namespace pelmora {

enum class SpriteEffects : int32_t { None = 0, FlipHorizontally = 1, FlipVertically = 2 };
void IsFlags(SpriteEffects);

// Who is to be seen, with which picture and which face.
struct DramaActorDisplay {
    int32_t ActorId = 0;
    std::optional<int32_t> PortraitId;
    std::optional<int32_t> FacialId;
    std::optional<pelmora::SpriteEffects> SpriteEffects;
    FIELDS(ActorId, PortraitId, FacialId, SpriteEffects)
};

struct FacialType {
    int32_t Id = 0;
    std::string Name;
    FIELDS(Id, Name)
};

struct Portrait {
    int32_t Id = 0;
    std::string Name;
    std::vector<FacialType> FacialTypes;
    FIELDS(Id, Name, FacialTypes)
};

// The portraits and faces of an actor of the dramas.
struct DramaActor {
    int32_t Id = 0;
    std::string Name;
    std::vector<Portrait> Portraits;
    FIELDS(Id, Name, Portraits)
};

struct FontSizeSetting {
    int32_t SmallSize = 0;
    int32_t NormalSize = 0;
    int32_t LargeSize = 0;
    int32_t ExtraLargeSize = 0;
    FIELDS(SmallSize, NormalSize, LargeSize, ExtraLargeSize)
};

}  // namespace pelmora
