#pragma once
#include "gamemodels/game_model.h"
#include "tasks/bindable.h"

namespace pelmora {

struct GalleryMasterEnemy;

// The tabs, in their order on the page.
enum class RanchEnemyType : int32_t { Beast = 0, DemiHuman = 1, Inorganic = 2, Slime = 3, Other = 4, Favorite = 5 };
constexpr int32_t kRanchEnemyTypeCount = 6;

struct RanchPageModel : BindableBase {
    RanchPageModel(GameModel& game, pelmora::RanchEnemyType tab) : Game(game), RanchEnemyType(tab) {}
    GameModel& Game;
    const pelmora::RanchEnemyType RanchEnemyType;

    std::vector<const GalleryMasterEnemy*> GetTameEnemies() const;   // of the tab
    pelmora::RanchEnemyType AddRanchEnemyType(int32_t step) const {  // step is 1 or -1; it wraps around
        return pelmora::RanchEnemyType((int32_t(RanchEnemyType) + step + kRanchEnemyTypeCount) % kRanchEnemyTypeCount);
    }
};

}  // namespace pelmora
