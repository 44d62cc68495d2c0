#include "masterdata/enemy_picture.h"

#include <algorithm>

#include "masterdata/enemy.h"
#include "masterdata/strategy_type.h"

namespace pelmora {

namespace {

using Trait = EnemyTrait;
using Type = EnemyType;
using Strategy = StrategyType;

constexpr EnemyPicture kPictures[] = {
    {2, Trait::Succubus, Type::Devil},
    {3, Trait::Fairy, Type::DemiHuman},
    {11, Trait::MetalSlime, Type::Slime, Strategy::RunawayDoubleSpeed},
    {15, Trait::Bomber, Type::Plant, Strategy::Blast},
    {18, Trait::Devil, Type::Devil, Strategy::DevilOrDevilDragon, true, 1.45f, 10, 8},
    {19, Trait::DevilDragon, Type::Dragon, Strategy::DevilOrDevilDragon, true, 2.5f, 10, 22},
    {26, Trait::None, Type::Slime, Strategy::DivisionByPhysicalDamage, true, 2, 8, 21},
    {28, Trait::DarkDragon, Type::Dragon},
    {31, Trait::Fairy, Type::DemiHuman},
    {32, Trait::RoadBear, Type::Beast},
    {34, Trait::Bomber, Type::Plant, Strategy::Blast},
    {35, Trait::Succubus, Type::Devil},
    {.ImageId = 37, .IsShadowShifted = true},
    {.ImageId = 38, .IsShadowShifted = true},
    {.ImageId = 39, .IsShadowShifted = true},
    {40, Trait::MetalKingSlime, Type::Slime, Strategy::RunawayDoubleSpeed, false, 1.45f, 10, 18},
    {42, Trait::Ghost, Type::Devil},
    {43, Trait::Ghost, Type::Devil},
    {.ImageId = 44, .IsShadowShifted = true},
    {51, Trait::StairsKeeper, Type::Inorganic, Strategy::Blocker},
    {58, Trait::GeneralKnight, Type::Inorganic, Strategy::BossKnight, true, 1.4f, 10, 11},
    {61, Trait::FireChanger, Type::Inorganic, Strategy::AttributeChanger, true, 1.4f, 10, 11},
    {62, Trait::IceChanger, Type::Inorganic, Strategy::AttributeChanger, true, 1.4f, 10, 11},
    {69, Trait::KingSlime, Type::Slime, Strategy::DivisionByPhysicalDamageCrown, true, 2, 8, 21},
    {71, Trait::None, Type::Slime, Strategy::DivisionByPhysicalDamageCrown, true, 2, 8, 21},
    {72, Trait::HealSlime, Type::Slime},
};

}  // namespace

const EnemyPicture& FindEnemyPicture(int32_t imageId) {
    static constexpr EnemyPicture kPlain;
    const auto* found = std::ranges::find(kPictures, imageId, &EnemyPicture::ImageId);
    return found == std::end(kPictures) ? kPlain : *found;
}

}  // namespace pelmora
