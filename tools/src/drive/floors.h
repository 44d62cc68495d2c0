// Floors as text: the grid, then a line for everything that was placed on it.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "base/random.h"
#include "dungeon/core/master_getter.h"

namespace pelmora {
class MainSystem;
namespace engine {
class Assets;
}
}  // namespace pelmora

namespace pelmora::drive {

class Floors {
public:
    explicit Floors(engine::Assets& assets);
    std::string Build(int32_t dungeonId, int32_t number, int32_t floorSeed, const XorshiftRandom& random) const;
    static std::string Describe(const MainSystem& run);  // as it is now

private:
    std::shared_ptr<const MasterRepository> _masters;
    MasterGetter _getter;
};

// 32 hexadecimal digits are a saved state, anything else is a 64-bit seed. Throws when it is neither.
XorshiftRandom ReadGenerator(const std::string& text);

}  // namespace pelmora::drive
