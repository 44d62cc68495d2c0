#include "masterdata/npc_picture.h"

#include <algorithm>
#include <iterator>

namespace pelmora {

namespace {

constexpr NpcPicture kNpcPictures[] = {
    {NpcImageId::Fairy, .68f, 0, -5},
    {NpcImageId::BlueFairy, .68f, 0, -5},
    {NpcImageId::FairyQueen, 1, 5, 0},
    {NpcImageId::Cat, .8f, 0, -3.6f},
};

}  // namespace

const NpcPicture& FindNpcPicture(int32_t imageId) {
    static constexpr NpcPicture kPlain;
    const auto* found = std::ranges::find(kNpcPictures, imageId, &NpcPicture::ImageId);
    return found == std::end(kNpcPictures) ? kPlain : *found;
}

}  // namespace pelmora
