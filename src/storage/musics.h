#pragma once
#include <cstdint>

namespace pelmora {

enum class Musics : uint8_t {
    BgmNormal,
    BgmIce,
    BgmVolcano,
    BgmForest,
    BgmRemains,
    BgmSatanCastle1,
    BgmSatanCastle2,
    BgmBoss,
    BgmEnemyHouse,
    BgmTitle,
    BgmHome,
};

}  // namespace pelmora
