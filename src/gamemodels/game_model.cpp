#include "gamemodels/game_model.h"

#include "gamemodels/dungeon_model.h"
#include "gamemodels/read_models.h"

namespace pelmora {

GameModel::GameModel(std::shared_ptr<IStorage> cachedStorage, std::shared_ptr<IStorage> uncachedStorage,
                     std::string_view aesKey)
    : CachedStorage(std::move(cachedStorage)),
      UncachedStorage(std::move(uncachedStorage)),
      OptionModel(UncachedStorage),
      DungeonModel(std::make_shared<pelmora::DungeonModel>(
          CachedStorage, UncachedStorage, aesKey, [this]() -> const MasterRepository& { return *Masters(); })),
      ReadDramaModel(std::make_shared<pelmora::ReadDramaModel>()),
      ReadTipsModel(std::make_shared<pelmora::ReadTipsModel>()) {}

}  // namespace pelmora
