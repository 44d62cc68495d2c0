#include "app/home/ranch/ranch_page.h"

#include <algorithm>

#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/storehouse/memories/gallery_detail_dialogs.h"
#include "drama/drama_manager.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/home_model.h"
#include "masterdata/drama.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

REGISTER_VIEW(RanchPage, "Pages/RanchPage");

void RanchPage::Bind(RanchPageModel& model) {
    _current->CreateCharacters(model.GetTameEnemies(), [this](int32_t id) { return ShowEnemyGalleryDialogAsync(id); });
    ShowIf(_empty, model.Game.GalleryModel->GetTamedCount() == 0);
    OnClick(_trainerButton, [this] { _flow.Start(TalkToRancherIterator()); });
    OnClick(_editButton, [this] { _flow.Start(EditFavoritesIterator()); });
    OnClick(_returnButton, [this] { _returnTcs.TrySetResult(); });

    _enemyTypeToggles[size_t(model.RanchEnemyType)]->SetIsOn(true);
    for (int32_t tab = 0; tab < kRanchEnemyTypeCount; tab++)
        OnTab(_enemyTypeToggles[tab], [this, tab] { ChangeEnemyType(RanchEnemyType(tab)); });
    const auto bindTabKey = [&](GamePad::DPadButtonType direction, int32_t step) {
        DataContextDisposables() += GetDataBagValue<GamePadController>(*this)->ButtonDown(
            direction, *_enemyTypeToggles[0], [this, tab = model.AddRanchEnemyType(step)] { ChangeEnemyType(tab); });
    };
    bindTabKey(GamePad::DPadButtonType::Right, 1);
    bindTabKey(GamePad::DPadButtonType::Left, -1);
}

Routine RanchPage::LoadedIterator() {
    co_await GetDataBagValue<HelpManager>(*this)->PlayHelpAsync(HelpIdGetter::RanchPageEntered);
}

Routine RanchPage::TalkToRancherIterator() {
    _trainerAnimator->SetTrigger("awake");
    if (const auto id = ViewModel()->Game.HomeModel->NextRancherDramaId())
        co_await PlayDrama(*this, *GetDataBagValue<DramaManager>(*this), DramaCategory::Rancher, *id, {}, {});
}

Routine RanchPage::EditFavoritesIterator() {
    if (co_await ShowAsync<bool>(GetDialogGroup(), GetDialogModels(*this).CreateFavoriteMonsters()))
        ChangeEnemyType(RanchEnemyType::Favorite);
}

// The dialog pages through all monsters of the tab. It is dropped when the player has opened the favourites or the
// rancher's drama while the monster flinched.
Task<> RanchPage::ShowEnemyGalleryDialogAsync(int32_t enemyId) {
    if (_flow.IsRunning()) return CompletedTask();
    const auto& model = *ViewModel();
    const auto rows = CreateEnemyGalleryRows(*model.Game.GalleryModel, nullptr, model.GetTameEnemies());
    const auto row = std::ranges::find(rows, enemyId, [](const auto& r) { return r->EnemyMaster.Id; });
    const int32_t index = row == rows.end() ? 0 : (*row)->Index;
    return ShowAsync(GetDialogGroup(), std::make_shared<EnemyGalleryDetailDialogModel>(index, rows));
}

}  // namespace pelmora
