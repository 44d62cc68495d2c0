#include "gamemodels/game_model.h"

#include "base/repository.h"
#include "gamemodels/backup_model.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/home_model.h"
#include "gamemodels/item_guide_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/option_model.h"
#include "gamemodels/product_model.h"
#include "gamemodels/read_models.h"
#include "gamemodels/shop_model.h"
#include "savedata/sync_repository.h"
#include "savedata/sync_result_storage.h"
#include "savedata/time_service.h"

namespace pelmora {

const MasterRepository& ChildModelBase::Masters() const {
    return *Parent.Masters();
}
const SyncRepository& ChildModelBase::Repository() const {
    return *Parent.Repository;
}
void ChildModelBase::Change(const std::vector<SyncDifferenceItem>& differences) const {
    Parent.Repository->ChangeImmediate(differences);
    Parent.SaveSyncResult();
}

GameModel::GameModel(std::shared_ptr<IStorage> cachedStorage, std::shared_ptr<IStorage> uncachedStorage,
                     std::string aesKey)
    : CachedStorage(std::move(cachedStorage)),
      UncachedStorage(std::move(uncachedStorage)),
      AesKey(std::move(aesKey)),
      SyncResultStorage(std::make_unique<pelmora::SyncResultStorage>(*CachedStorage, AesKey)),
      Repository(std::make_unique<SyncRepository>()),
      TimeService(std::make_unique<pelmora::TimeService>()),
      DungeonModel(std::make_shared<pelmora::DungeonModel>(*this)),
      ExpeditionModel(std::make_unique<pelmora::ExpeditionModel>(*this)),
      ItemModel(std::make_unique<pelmora::ItemModel>(*this)),
      CharacterModel(std::make_unique<pelmora::CharacterModel>(*this)),
      OptionModel(std::make_unique<pelmora::OptionModel>(UncachedStorage)),
      ProductModel(std::make_unique<pelmora::ProductModel>(*this)),
      ReadDramaModel(std::make_unique<pelmora::ReadDramaModel>(*this)),
      ReadTipsModel(std::make_unique<pelmora::ReadTipsModel>(*this)),
      ShopModel(std::make_unique<pelmora::ShopModel>(*this)),
      GalleryModel(std::make_unique<pelmora::GalleryModel>(*this)),
      HomeModel(std::make_unique<pelmora::HomeModel>(*this)),
      BackupModel(std::make_unique<pelmora::BackupModel>(*this)) {}
GameModel::~GameModel() = default;

ItemGuideModel GameModel::ItemGuide() const {
    return ItemGuideModel(*Masters());
}

bool GameModel::LoadSyncResult() {
    const auto takeIn = [this](std::optional<SyncResult> sync) {
        if (sync)
            Reset(std::move(*sync));
        else
            CharacterModel->UpdateUnlockedCharacterIds();
    };
    std::optional<SyncResult> sync;
    bool isReadable = true;
    try {
        sync = SyncResultStorage->Load();
    } catch (const FormatException&) {
        isReadable = false;
    } catch (const std::exception&) {
        if (!_isSaving) {
            takeIn(SyncResultStorage->TryLoadBackup());
            throw;
        }
    }
    if (!sync && _isSaving) sync = Repository->ToSyncResult();  // what was loaded before needs the new tables
    _isSaving = true;
    takeIn(std::move(sync));
    BackupModel->FinishReset();
    return isReadable;
}
bool GameModel::IsLoaded() const {
    return _isSaving && !BackupModel->IsResetUnfinished();
}
void GameModel::SaveSyncResult() const {
    if (_isSaving) SyncResultStorage->Save(Repository->ToSyncResult());
}
void GameModel::ChangeTogether(const std::function<void()>& changes) {
    const auto before = Repository->ToSyncResult();
    const bool wasSaving = std::exchange(_isSaving, false);
    try {
        changes();
        _isSaving = wasSaving;
        SaveSyncResult();
    } catch (...) {
        _isSaving = wasSaving;
        Repository->Reset(before);
        throw;
    }
}
void GameModel::ResetSyncResult(SyncResult sync) {
    ChangeTogether([&] { Reset(std::move(sync)); });
}
void GameModel::Reset(SyncResult sync) {
    SetRepository(sync, *Masters());
    for (auto* items : {&sync.BaggageItems, &sync.StorehouseItems})  // drops items that are no longer in the tables
        std::erase_if(*items, [](const Item& item) { return !item.ItemMaster(); });
    Repository->Reset(sync);
    ExpeditionModel->UpdateUnlockState();
    GalleryModel->LearnHeadgears();
    CharacterModel->UpdateUnlockedCharacterIds();
}
void GameModel::DeleteSyncResult() {
    _isSaving = false;
    SyncResultStorage->Clear();
}

}  // namespace pelmora
