// The root of the rules and the state of the game between runs.
#pragma once
#include "gamemodels/option_model.h"
#include "masterdata/master_repository.h"

namespace pelmora {

class DungeonModel;
class ReadDramaModel;
class ReadTipsModel;

class GameModel {
public:
    // The app's own folder, the one inside it for what is not part of the progress, and the key of the save files.
    GameModel(std::shared_ptr<IStorage> cachedStorage, std::shared_ptr<IStorage> uncachedStorage,
              std::string_view aesKey);

    const std::shared_ptr<IStorage> CachedStorage, UncachedStorage;
    pelmora::OptionModel OptionModel;
    const std::shared_ptr<pelmora::DungeonModel> DungeonModel;
    const std::shared_ptr<pelmora::ReadDramaModel> ReadDramaModel;
    const std::shared_ptr<pelmora::ReadTipsModel> ReadTipsModel;

    // The tables of the current language; null before they are loaded.
    const MasterRepository* Masters() const { return _masters.empty() ? nullptr : _masters.back().get(); }
    void SetMasters(std::shared_ptr<const MasterRepository> masters) { _masters.push_back(std::move(masters)); }

private:
    std::vector<std::shared_ptr<const MasterRepository>> _masters;  // of earlier languages, too: rows are still in use
};

}  // namespace pelmora
