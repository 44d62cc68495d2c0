#include "app/home/home_page.h"

#include "app/shell/current_dialog_group.h"
#include "app/shell/social_controller.h"
#include "app/storehouse/gift_dialogs.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "drama/tips_dialog.h"
#include "engine/task_helper.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/home_model.h"
#include "platform/device_services.h"
#include "savedata/time_service.h"
#include "texts/terms/common.h"
#include "texts/terms/home_view.h"
#include "texts/terms/image_dialog.h"

namespace pelmora {

REGISTER_VIEW(HomePage, "Pages/HomePage");

Routine HomePage::LoadedIterator() {
    co_await _view->InitializedTask();
    co_await engine::StartCoroutine(ArrivalIterator(), Object());  // a help may outlast the page
}

// Each gift is recorded when its dialog closes, so an arrival that is broken off shows the rest next time.
Routine HomePage::ArrivalIterator() {
    auto& model = *ViewModel();
    auto& home = *model.Game.HomeModel;
    auto& help = *GetDataBagValue<HelpManager>(*this);

    co_await help.PlayHelpAsync(HelpIdGetter::HomePageEntered);
    co_await ShowGiftsIterator();
    if (home.CanAcquireTrophy()) {
        constexpr int32_t trophyImageId = 1;
        co_await ShowAsync(GetDialogGroup(), std::make_shared<ImageDialogModel>(
                                                 TermDefinition::ImageDialog::TitleTrophy(), trophyImageId));
        home.SetAcquireTrophy();
    }
    co_await _view->ShowGalleryRewardIterator();

    for (const auto* achievement : model.GetAchievableEnemyCollectionBookAchievements())
        if (const auto id = CurrentPlatformId(achievement->Ids))
            (void)GetDataBagValue<SocialController>(*this)->ReportProgressAsync(*id);  // repeated at the next arrival

    if (model.Game.GalleryModel->GetTamedCount() > 0) {
        model.IsNewRegisteredEnemy = help.ExistsHelp(HelpIdGetter::RegisteredRanch);
        co_await help.PlayHelpAsync(HelpIdGetter::RegisteredRanch);
    }

    const auto& result = model.LatestAdventureResult;
    if (result && result->ResultType == DungeonResultType::GameOver)
        co_await help.PlayHelpAsync(HelpIdGetter::HomePageDiedBackInTheDungeon);
    if (result && result->ResultType == DungeonResultType::GameClear)
        co_await RequestReviewIterator(result->DungeonMasterId);
}

Routine HomePage::ShowGiftsIterator() {
    auto& home = *ViewModel()->Game.HomeModel;
    for (const auto* gift : home.OneTimeGifts()) {
        co_await ShowAsync(GetDialogGroup(), std::make_shared<OneTimeGiftItemDialogModel>(*gift));
        home.OpenOneTimeGift(gift->Id);
    }
    auto& page = *GetComponent<engine::CanvasGroup>();
    page.BlocksRaycasts = false;  // what the player opened during the wait would lie under the gift
    co_await ViewModel()->Game.TimeService->AnswerIterator();
    page.BlocksRaycasts = true;
    if (const auto daily = home.TryGetDailyGift()) {
        co_await ShowAsync(GetDialogGroup(), std::make_shared<OneTimeGiftItemDialogModel>(*daily->GiftMaster));
        home.OpenDailyGift(daily->DateTime);
    }
}

Routine HomePage::RequestReviewIterator(int32_t dungeonMasterId) {
    using Texts = TermDefinition::HomeView;
    auto& game = ViewModel()->Game;
    const auto& review = *GetDataBagValue<ReviewManager>(*this);
    const auto* dungeon = game.Masters()->GetDungeon(dungeonMasterId);
    if (!review.IsAvailable() || !dungeon || !game.HomeModel->IsShowReviewRequest(*dungeon)) co_return;
    if (!co_await ShowAsync(GetDialogGroup(), Texts::ConfirmReviewRequest(), CommonDialogMode::OkCancel,
                            {TermDefinition::Common::Close(), Texts::ToReview()}))
        co_return;
    review.Request();
    game.HomeModel->SetReviewed();
}

}  // namespace pelmora
