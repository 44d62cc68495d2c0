#pragma once
#include <cstdint>
#include <optional>

namespace pelmora {

enum class EnemyType : int32_t;
enum class StrategyType : int32_t;

// What rules, sounds and sprites treat apart; an enemy has it by its picture.
enum class EnemyTrait : uint8_t {
    // clang-format off
    None, Succubus, Fairy, MetalSlime, Bomber, Devil, DevilDragon, DarkDragon, RoadBear, MetalKingSlime, Ghost,
    StairsKeeper, GeneralKnight, FireChanger, IceChanger, KingSlime, HealSlime
    // clang-format on
};

// What an enemy's `image_id` says beside its looks. The packer holds the tables of the game to it.
struct EnemyPicture {
    int32_t ImageId = 0;
    EnemyTrait Trait{};
    EnemyType Type{};                      // of whoever looks like this; None: anybody may
    std::optional<StrategyType> Strategy;  // the only one that goes with it
    bool IsQuad = false;
    float ShadowScale = 1, FigureHeight = 10, ShadowHeight = 10;  // heights in dots above the cell's middle
    bool IsShadowShifted = false;                                 // sideways, for figures drawn off their origin
};

// A number without a row of its own says nothing.
const EnemyPicture& FindEnemyPicture(int32_t imageId);

}  // namespace pelmora
