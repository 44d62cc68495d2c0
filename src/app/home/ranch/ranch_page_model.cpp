#include "app/home/ranch/ranch_page_model.h"

#include <algorithm>

#include "gamemodels/gallery_model.h"
#include "masterdata/enemy.h"

namespace pelmora {

// The gallery model leaves out tamed records whose gallery row is gone from the tables.
std::vector<const GalleryMasterEnemy*> RanchPageModel::GetTameEnemies() const {
    const auto& gallery = *Game.GalleryModel;
    std::vector<const GalleryMasterEnemy*> enemies;
    if (RanchEnemyType == pelmora::RanchEnemyType::Favorite) {
        const auto favorites = gallery.FavoriteMonsters();
        for (const auto& tamed : gallery.GetAllTamedEnemies())
            if (std::ranges::count(favorites, tamed->GalleryMasterId))
                enemies.push_back(
                    static_cast<const GalleryMasterEnemy*>(Game.Masters()->GetGallery(tamed->GalleryMasterId)));
        return enemies;
    }
    const std::vector<EnemyType> typesOfTab[] = {{EnemyType::Beast},
                                                 {EnemyType::DemiHuman},
                                                 {EnemyType::Inorganic},
                                                 {EnemyType::Slime},
                                                 {EnemyType::Dragon, EnemyType::Plant, EnemyType::Devil}};
    for (const auto type : typesOfTab[size_t(RanchEnemyType)])
        std::ranges::copy(gallery.GetTameEnemies(type), std::back_inserter(enemies));
    return enemies;
}

}  // namespace pelmora
