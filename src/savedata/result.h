#pragma once
#include "base/record.h"
#include "savedata/gallery_achievement.h"
#include "savedata/interruption.h"
#include "savedata/replay.h"

namespace pelmora {

enum class DungeonResultType : int32_t {
    GameClear = 0,
    GameOver = 1,
    GiveUp = 2,
    GiveUpInPuzzle = 3,
    EscapeWithAllItems = 4,
    EscapeWithOnlyEquipments = 5,
    EscapeWithOnlyWeaponAndShield = 6
};
constexpr bool IsNormalResult(DungeonResultType type) {  // not given up
    using enum DungeonResultType;
    return type >= GameClear && type <= EscapeWithOnlyWeaponAndShield && type != GiveUp && type != GiveUpInPuzzle;
}

// The pending result of a finished run, until the player's progress has taken it in.
struct DungeonResultData {
    int32_t Version = 0;
    DungeonResultType ResultType{};
    int32_t DungeonId = 0;
    int32_t DungeonTurnCount = 0;
    int32_t FloorTurnCount = 0;
    int32_t FloorNumber = 0;
    int32_t ElapsedTime = 0;
    std::vector<int32_t> LapRecordsSeconds;
    bool IsStartFromCheckpoint = false;
    std::string ResultOutlineMessage;
    int32_t PlayerCharacterMasterId = 0;
    std::optional<pelmora::PlayerInterruptionData> PlayerInterruptionData;
    std::vector<std::shared_ptr<GalleryAchievement>> GalleryAchievements;
    int32_t InitialItemIdCounter = 0;
    std::optional<pelmora::DungeonReplayData> DungeonReplayData;
    FIELDS(Version, ResultType, DungeonId, DungeonTurnCount, FloorTurnCount, FloorNumber, ElapsedTime,
           LapRecordsSeconds, IsStartFromCheckpoint, ResultOutlineMessage, PlayerCharacterMasterId,
           PlayerInterruptionData, GalleryAchievements, InitialItemIdCounter, DungeonReplayData)
};

}  // namespace pelmora
