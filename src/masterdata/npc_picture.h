#pragma once
#include <cstdint>

namespace pelmora {

// Those who are neither players nor enemies, by their numbers in art/actors/cast.json.
namespace NpcImageId {
constexpr int32_t Fairy = 0, BlueFairy = 1, FairyQueen = 2, Witch = 3, Cat = 4;
}

struct NpcPicture {
    int32_t ImageId = 0;
    float ShadowScale = 1, FigureHeight = 0, ShadowHeight = 0;  // heights in dots above where it stands
};

const NpcPicture& FindNpcPicture(int32_t imageId);

}  // namespace pelmora
