#pragma once
#include "gamemodels/game_model.h"
#include "savedata/ranking.h"
#include "tasks/bindable.h"

namespace pelmora {

struct CharacterMaster;
struct HomeAchievement;
struct HomeGroupModel;

// The data context of the home page and its view, one for each visit.
class HomePageModel final : public DisposeOnDetachingBindableBase {
public:
    explicit HomePageModel(const HomeGroupModel& group);

    GameModel& Game;
    const std::optional<AdventureResult> LatestAdventureResult;

    // These follow the game models while a view is attached.
    Property<int32_t> Gold;
    Property<bool> IsNewSellingItem, IsNewDungeonItem, CanAcquisitionBread, IsAcquiredTrophy;

    Property<bool> IsNewRegisteredEnemy;  // set by the arrival sequence

    const CharacterMaster& LatestSelectedCharacterMaster() const;
    int32_t LatestEquippedHeadgearId() const;  // of that character; 0: none
    bool StorehouseIsFull() const;
    // A newly unlocked character of whom the player has not been told. From this call on the player counts as told.
    std::optional<int32_t> TakeNewCharacterId() const;
    // All that are earned, also those reported before: the games service keeps the state.
    std::vector<const HomeAchievement*> GetAchievableEnemyCollectionBookAchievements() const;

private:
    void OnFirstAttaching() override;
};

}  // namespace pelmora
