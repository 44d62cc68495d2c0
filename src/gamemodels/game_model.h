// The root of the rules and the state of the game between runs. The player's progress is changed by the child models
// alone, one for each topic.
#pragma once
#include <functional>

#include "masterdata/master_repository.h"

namespace pelmora {

class BackupModel;
class CharacterModel;
class DungeonModel;
class ExpeditionModel;
class GalleryModel;
class HomeModel;
class IStorage;
class ItemGuideModel;
class ItemModel;
class OptionModel;
class ProductModel;
class ReadDramaModel;
class ReadTipsModel;
class ShopModel;
class SyncResultStorage;
class TimeService;
struct SyncRepository;
struct SyncResult;

class GameModel {
public:
    // The app's own folder, the one inside it for what is not part of the progress, and the key of the save files.
    GameModel(std::shared_ptr<IStorage> cachedStorage, std::shared_ptr<IStorage> uncachedStorage, std::string aesKey);
    ~GameModel();

    const std::shared_ptr<IStorage> CachedStorage, UncachedStorage;
    const std::string AesKey;

    // The tables of the current language; null before they are loaded.
    const MasterRepository* Masters() const { return _masters.empty() ? nullptr : _masters.back().get(); }
    void SetMasters(std::shared_ptr<const MasterRepository> masters) { _masters.push_back(std::move(masters)); }

    const std::unique_ptr<pelmora::SyncResultStorage> SyncResultStorage;
    const std::unique_ptr<SyncRepository> Repository;  // the progress itself

    const std::unique_ptr<pelmora::TimeService> TimeService;  // the date of what can be had once a day

    ItemGuideModel ItemGuide() const;
    const std::shared_ptr<pelmora::DungeonModel> DungeonModel;
    const std::unique_ptr<pelmora::ExpeditionModel> ExpeditionModel;
    const std::unique_ptr<pelmora::ItemModel> ItemModel;
    const std::unique_ptr<pelmora::CharacterModel> CharacterModel;
    const std::unique_ptr<pelmora::OptionModel> OptionModel;
    const std::unique_ptr<pelmora::ProductModel> ProductModel;
    const std::unique_ptr<pelmora::ReadDramaModel> ReadDramaModel;
    const std::unique_ptr<pelmora::ReadTipsModel> ReadTipsModel;
    const std::unique_ptr<pelmora::ShopModel> ShopModel;
    const std::unique_ptr<pelmora::GalleryModel> GalleryModel;
    const std::unique_ptr<pelmora::HomeModel> HomeModel;
    const std::unique_ptr<pelmora::BackupModel> BackupModel;

    // After the tables, each time. False: the progress is damaged. It is kept aside, and the player goes on with what
    // there is. Until it was loaded once, an I/O error is thrown: then the previous version is shown if it can be read,
    // and nothing is saved.
    bool LoadSyncResult();
    bool IsLoaded() const;  // false: nobody may play before LoadSyncResult has succeeded
    void SaveSyncResult() const;
    // All changes inside are saved together. When one of them fails, none was made.
    void ChangeTogether(const std::function<void()>& changes);
    void ResetSyncResult(SyncResult sync);  // from a backup
    void DeleteSyncResult();                // and the game has to be started anew

private:
    void Reset(SyncResult sync);
    bool _isSaving = false;  // false until the progress was loaded: saving earlier would overwrite it
    std::vector<std::shared_ptr<const MasterRepository>> _masters;  // of earlier languages, too: rows are still in use
};

}  // namespace pelmora
